#include "app/setup/parts/voicing_state.h"

#include <utility>

#include "app/mixer/transport/controls.h"
#include "app/shell/current_tool.h"
#include "app/shell/notices.h"
#include "app/shell/palettes/palette_windows.h"
#include "engine/score/pages/part_voicing.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/current_document.h"
#include "engine/store/notices.h"

namespace {

const Listener kFollowsPart(notices::part_chosen, Turn::kPalettes, SetPartVoicingIsActive);
const Listener kFollowsUndo(notices::steps_played, Turn::kPalettes, SetPartVoicingIsActive);
const Listener kFollowsWindow(notices::window_selected, Turn::kPalettes, SetPartVoicingIsActive);

}  // namespace

bool GetPartVoicingIsActive() {
    if (!CurrOrvenaDocClass::CurrentOrvenaPart) return false;
    const IULIST staves(kScoreStaves);
    for (int16_t slot = 1; const int16_t staff = staves.GetInstFromIUSlot(slot); ++slot)
        if (KCPartVoicing voicing; voicing.LoadPartVoicing(staff) && voicing.GetVoicingEnabled()) return true;
    return false;
}

void SetPartVoicingIsActive() {
    static bool shown = false;
    const bool active = GetPartVoicingIsActive();
    if (std::exchange(shown, active) == active) return;
    if (!IsToolAllowedForCurrentVoicing(gDefaultMainTool)) SetCurrentTool(TTID_Selection);
    RefreshPalettes();
    PlaybackControls_AdjustContent();
}
