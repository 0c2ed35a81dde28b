#include <algorithm>

#include "app/editing/current_region.h"
#include "app/settings/staves/style_selection_dialog.h"
#include "app/shell/current_view.h"
#include "app/tools/regions/edit_select_tool.h"
#include "app/tools/staves/staff_edits.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/score/asks.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/score/time/regions.h"
#include "engine/store/undo/edits.h"
#include "platform/texts.h"
#include "texts/1000-staff-edits.h"

// Staff styles over the selected measures.

namespace {

// Notes may show that didn't, or the other way round.
bool show_styles(Edit& edit) {
    ApplyAutomaticSpacing(GetCurrentRegion(false));
    if (RecalcGlobals.autoUpdate) Force_UpdateLayout(false);
    if (!edit.end()) return false;
    NewUpdateMusicView(kUpdateSoon);
    return true;
}

// Asks once for all staves.
bool fit_to_measures(std::vector<TMXREGION>& runs) {
    if (std::ranges::all_of(runs, IsFullMeasureSelection)) return true;
    if (!MayStyleTakeWholeMeasures()) return false;
    for (TMXREGION& run : runs) ForceFullMeasureSelection(run);
    return true;
}

}  // namespace

bool CanStyleRegion() {
    int16_t style = 0;
    return IsRegionSelected() && STAFFSTYLE::Sweep(style);
}

bool DoStaffStyleApply(int16_t style) {
    std::vector<TMXREGION> runs = GetCurrentRegionRuns();
    if (runs.empty()) return false;
    if (!style) style = SelectStaffStyleDialog(nullptr, 0, true);
    if (!style || (STAFFSTYLE(style).IsFullMeasureStyle() && !fit_to_measures(runs))) return false;
    Edit edit(kUndoApplyStaffStyle);
    bool warn = true;
    for (const TMXREGION& run : runs)
        for (const int16_t staff : RegionStaves(run))
            if (!STAFFSTYLE_ASSIGN_LIST::AddStaffStyle(style, staff, MEASRANGE(run), warn, false))
                return show_styles(edit);
    return show_styles(edit);
}

bool DoStaffStyleClear() {
    Edit edit(kUndoClearStaffStyles);
    bool changed = false;
    for (const TMXREGION& run : GetCurrentRegionRuns()) changed |= ClearStaffStylesFromRegion(run);
    return changed && show_styles(edit);
}

bool DoStaffStyleReset() {
    Edit edit(kUndoResetStaffStyles);
    return STAFFSTYLE_ASSIGN_LIST::ResetStylesToScore(GetCurrentRegion(false)) && show_styles(edit);
}
