// Commands on the measures whose width handles are selected.

#include <algorithm>
#include <ranges>

#include "app/editing/mass_edit.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/tools/measures/measure_handles.h"
#include "app/tools/regions/mass_edit_commands.h"
#include "app/tools/selection_table.h"
#include "engine/layout/update.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/staves/staff_lists.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/texts/texts.h"
#include "texts/2200-region-edits.h"

namespace {

std::vector<int16_t> SelectedMeasures() {
    std::vector<int16_t> measures;
    for (const SELECTIONS& handle : SelectedHandles(MeasureHandle::kWidth))
        measures.push_back(int16_t(handle.cmper1));
    return measures;
}

bool HasMeasures() { return !SelectedMeasures().empty(); }
bool HasRests() { return std::ranges::any_of(SelectedMeasures(), MULTIMEASREST::Exist); }

// Other measures have come to stand under the selected numbers.
void ForgetSelection() {
    SelectTable().deselect();
    SelectTable().sel_update();
}

void InsertMeasures() {
    if (MMEditInsMeas({.measure = SelectedMeasures().front(), .odu = 0})) ForgetSelection();
}

// From the end, so that those still to go keep their numbers. A rest goes with all that it stands for.
void DeleteMeasures() {
    const std::vector<int16_t> measures = SelectedMeasures();
    CancellableEdit edit(kUndoDeleteMeasures);
    for (const int16_t measure : measures | std::views::reverse)
        if (!MMEditDeleteMeas(MakeStackRegion(kScoreStaves, measure, LastMeasureShownWith(measure)))) return;
    edit.end();
    ForgetSelection();
}

void BreakRests() {
    Edit edit(kUndoBreakMultimeasureRests, TTID_Measure);
    for (const int16_t measure : SelectedMeasures()) DeleteMultiMeasureRests(measure, measure);
    recalc(curIUpage, GetPageScrollVal(), false, -1, true);
    edit.end();
    NewUpdateMusicView(kUpdateSoon);
}

// This edition has no dialog for them: the first selected measure only becomes the one selected.
void DoMeasAttributes() {
    if (GetOpenedToolID() != TTID_Measure || !HasMeasures()) return;
    SELECTIONS* first = FindMSSel(SelectedMeasures().front());
    SelectTable().deselect();
    if (first) first->selected = true;
    SelectTable().sel_update();
}

const Commands kHandleCommands{
    {.code = command("MRAt"), .run = DoMeasAttributes, .enabled = DocumentInFront},
    {.code = command("xMsA"), .run = DoMeasAttributes, .enabled = HasMeasures},
    {.code = command("xMsI"), .run = InsertMeasures, .enabled = HasMeasures},
    {.code = command("xMsX"), .run = DeleteMeasures, .enabled = HasMeasures},
    {.code = command("xMsB"), .run = BreakRests, .enabled = HasRests},
};

}  // namespace
