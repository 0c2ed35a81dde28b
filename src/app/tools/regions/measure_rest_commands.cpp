// Joins the empty measures of the region into rests of several measures, and breaks those up.
#include <algorithm>

#include "app/editing/current_region.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_view.h"
#include "app/tools/regions/edit_select_tool.h"
#include "engine/layout/update.h"
#include "engine/reports/asks.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/measures/pickup.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "texts/10247-edit-dialogs.h"
#include "texts/2200-region-edits.h"

namespace {

void SelectMeasures(int16_t first, int16_t last) {
    TMXREGION region = GetCurrentRegion(false);
    region.start.measure = first, region.start.odu = GetMeasureStart(first);
    region.end.measure = last, region.end.odu = kMeasureEnd;
    SetCurrentRegion(region);
}

void LayOutAndEnd(Edit& edit) {
    recalc(curIUpage, GetPageScrollVal(), false, -1, true);
    edit.end();
    NewUpdateMusicView(kUpdateSoon);
}

void CreateRests() {
    const TMXREGION region = GetCurrentRegion(false);
    int16_t last = -1;
    FindMultiMeasureRests(region.start.measure, region.end.measure, nullptr, &last);
    last = std::max(last, region.end.measure);
    Edit edit(kUndoCreateMultimeasureRests);
    if (!CreateMultiMeasureRests(curIUpage, region.start.measure, last)) {
        TmxMessageBox(nullptr, kOkBox | kNoteSign, kNothingForLongRests,
                      DefaultMultiMeasRest.minimumMeasures);
        return;
    }
    SelectMeasures(region.start.measure, last);
    LayOutAndEnd(edit);
}

void BreakRests() {
    const TMXREGION region = GetCurrentRegion(false);
    int16_t first = 0, last = 0;
    Edit edit(kUndoBreakMultimeasureRests);
    if (!DeleteMultiMeasureRests(region.start.measure, region.end.measure, &first, &last)) return;
    SelectMeasures(first, last);
    LayOutAndEnd(edit);
}

// Only pages show such rests.
bool IsRegionOnPage() { return IsRegionSelected() && GetTmxView() == kPageView; }

bool RegionHasRests() {
    if (!IsRegionOnPage()) return false;
    const TMXREGION region = GetCurrentRegion(false);
    return FindMultiMeasureRests(region.start.measure, region.end.measure);
}

bool RegionStartsWithRest() {
    return IsRegionOnPage() && MULTIMEASREST::Exist(GetCurrentRegion(false).start.measure);
}

// This edition has no dialog that edits such a rest: those two commands do nothing, and stand in no menu.
const Commands kMeasureRestCommands{
    {.code = command("MMEd"), .enabled = RegionStartsWithRest},
    {.code = command("xMsE"), .enabled = RegionStartsWithRest},
    {.code = command("MMCr"), .run = CreateRests, .enabled = IsRegionOnPage},
    {.code = command("MMBr"), .run = BreakRests, .enabled = RegionHasRests},
};

}  // namespace
