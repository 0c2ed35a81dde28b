#include "app/tools/edition.h"

#include <algorithm>

#include "app/shell/music_view.h"

namespace {

constexpr TMXTOOLID kRefusedTools[] = {
    TTID_Staff,  TTID_TimeSignature, TTID_BriskEntry, TTID_Flowtake,    TTID_Expression, TTID_Chord,
    TTID_Mirror, TTID_SpecialTools,  TTID_NoteMover,  TTID_Tempo,       TTID_Resize,     TTID_Clef,
    TTID_Ossia,  TTID_PageLayout,    TTID_MIDI,       TTID_HandGrabber, TTID_Zoom,       TTID_Graphics};

int whole_editions = 0;

}  // namespace

bool IsToolSupported(TMXTOOLID id) { return whole_editions || std::ranges::count(kRefusedTools, id) == 0; }

bool CanPickItems() { return whole_editions; }

StWholeEdition::StWholeEdition() { MusicView::withholds_studio_view = !++whole_editions; }
StWholeEdition::~StWholeEdition() { MusicView::withholds_studio_view = !--whole_editions; }
