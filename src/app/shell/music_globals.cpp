#include "app/shell/music_globals.h"

#include <algorithm>

#include "engine/reports/highlights.h"
#include "engine/store/options/option_variables.h"

static MusicGlobalsRec* installed_globals = nullptr;
static OVPU scroll_view_drop = kOvpuPerInch;

OVPU GetScrollViewFirstStaffDrop() { return scroll_view_drop; }
void SetScrollViewFirstStaffDrop(OVPU drop) { scroll_view_drop = std::max(drop, OVPU(0)); }

MusicGlobalsRec::~MusicGlobalsRec() {
    if (installed()) installed_globals = nullptr;
}

bool MusicGlobalsRec::installed() const { return installed_globals == this; }

void MusicGlobalsRec::MusicGlobals_Install(TMXVIEW kind) {
    if (installed()) return;
    if (installed_globals) installed_globals->MusicGlobals_Archive();
    SetCurrentIMT(current_cell_);
    scrollViewIUCmper = scroll_list_;
    studioViewIUCmper = studio_list_;
    curIUscroll = staff_list(kind);
    scroll_view_drop = first_staff_drop_;
    gToolPlaces = tools_;
    installed_globals = this;
}

void MusicGlobalsRec::MusicGlobals_Archive() {
    if (!installed()) return;
    current_cell_ = GetCurrentIMT(nullptr);
    scroll_list_ = scrollViewIUCmper;
    studio_list_ = studioViewIUCmper;
    first_staff_drop_ = scroll_view_drop;
    tools_ = gToolPlaces;
    installed_globals = nullptr;
}

OVPU MusicGlobalsRec::first_staff_drop() const { return installed() ? scroll_view_drop : first_staff_drop_; }

uint16_t MusicGlobalsRec::staff_list(TMXVIEW kind) const {
    if (installed()) return kind == kStudioView ? studioViewIUCmper : scrollViewIUCmper;
    return kind == kStudioView ? studio_list_ : scroll_list_;
}
