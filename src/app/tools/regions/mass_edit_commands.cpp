#include "app/tools/regions/mass_edit_commands.h"

#include <algorithm>

#include "app/editing/clearing.h"
#include "app/editing/current_region.h"
#include "app/editing/item_switches.h"
#include "app/editing/measures/kept_repeats.h"
#include "app/editing/measures/measures.h"
#include "app/editing/notes/articulation_places.h"
#include "app/editing/notes/layer_swap.h"
#include "app/editing/notes/marks_in_region.h"
#include "app/editing/notes/rests.h"
#include "app/editing/region_pass.h"
#include "app/settings/count_dialogs.h"
#include "app/settings/fit_music_dialog.h"
#include "app/settings/layer_dialog.h"
#include "app/settings/transpose_dialog.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_view.h"
#include "app/shell/tool_asks.h"
#include "app/tools/articulations/articulation_edits.h"
#include "app/tools/regions/edit_select_tool.h"
#include "app/tools/selection_table.h"
#include "app/tools/simple_entry/caret.h"
#include "engine/layout/pages/even_systems.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/score/measures/measure.h"
#include "engine/store/notices.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/message_box.h"
#include "texts/10247-edit-dialogs.h"
#include "texts/2200-region-edits.h"
#include "texts/4600-edits.h"

namespace {

void show_result() {
    notices::times_settled(false);
    NewUpdateMusicView(kUpdateSoon);
}

enum class Spacing { kAutomatic, kLeft };

// One step in which `change` works on each run of neighbouring staves, and says whether all went well.
bool edit_region(const TMXREGION& region, int32_t undo_name,
                 const std::function<bool(const TMXREGION&)>& change, Spacing spacing = Spacing::kAutomatic) {
    if (region.IsOrvenaRegionEmpty()) return false;
    const std::vector<TMXREGION> runs =
        region == GetCurrentRegion(false) ? GetCurrentRegionRuns() : std::vector{region};
    CancellableEdit edit(undo_name);
    if (!std::ranges::all_of(runs, change)) return false;
    if (spacing == Spacing::kAutomatic) ApplyAutomaticSpacing(region);
    if (RecalcGlobals.autoUpdate) Force_UpdateLayout(false);
    if (edit.end()) show_result();
    return true;
}

bool edit_selection(int32_t undo_name, const MMMem& what, const LayerSwap* swap = nullptr) {
    return edit_region(
        GetCurrentRegion(false), undo_name, [&](const TMXREGION& run) { return MMEditEdit(run, what, swap); },
        what.spacing ? Spacing::kLeft : Spacing::kAutomatic);
}

bool add_and_show(const NewMeasures& wanted) {
    if (!wanted.count) return false;
    if (!AddMeasures(wanted)) {
        TmxMessageBox(nullptr, kOkBox | kStopSign, kNoRoomForMeasures, kMostMeasures);
        return false;
    }
    show_result();
    return true;
}

void clear() { MMEditClear(GetCurrentRegion(false)); }

void transpose() {
    MMMem what;
    ENTACTION& action = what.entryAction;
    action.active = TransposeDialog(nullptr, action.diatonic, action.chromatic, &action.keepOriginals);
    action.leavesDrums = RegionStaves(GetCurrentRegion(false)).size() > 1;
    if (action.active) edit_selection(action.diatonic ? kUndoTranspose : kUndoTransposeChromatically, what);
}

void move_layers() {
    static LayerSwap swap;
    if (MMLayerModDlg(swap)) edit_selection(kUndoLayers, {}, &swap);
}

void space_notes() {
    MMMem what;
    what.spacing = DefaultLayoutOptions;
    what.spacing->layoutType = kNoteSpacing;
    edit_selection(kUndoNoteSpacing, what);
}

void fill_with_rests() { edit_region(GetCurrentRegion(false), kUndoFillWithRests, FillRegionWithRests); }

void apply_articulation() {
    if (const int16_t mark = SelectArticulation(nullptr))
        edit_region(GetCurrentRegion(false), kUndoApplyArticulation,
                    [mark](const TMXREGION& run) { return AddArticulation(run, mark); });
}

void remove_slur_adjustments() {
    edit_region(GetCurrentRegion(false), kUndoResetShape, RemoveSlurAdjustments, Spacing::kLeft);
}

void fit_measures() {
    const TMXREGION region = IsRegionSelected() ? GetCurrentRegion(false) : TMXREGION();
    const std::optional<MeasureFit> fit = FitMusicDialog(region.start.measure, region.end.measure);
    if (!fit) return;
    Edit edit(kUndoFitMeasures);
    FitMeasures(*fit);
    UpdateLayout_RecalcMeasures();
    edit.end();
    NewUpdateMusicView(kUpdateSoon);
}

void space_systems() {
    SpaceSystemsEvenly({.resetDistances = true});
    SetTamsorScrollRange();
    NewUpdateMusicView(kUpdateSoon);
}

void insert_measures() { MMEditInsMeas(GetCurrentRegion(false).start); }

// Whole ones on all staves, also when only a part of them is selected: what is behind keeps its beats.
void delete_measures() {
    TMXREGION measures = GetCurrentRegion(false);
    SetToStackSelection(measures);
    if (!MMEditDeleteMeas(measures)) return;
    SelectTable().deselect();
    ClearCurrentRegion();
}

bool all_voices_selected() { return IsRegionSelected() && !GetPartVoicingIsActive(); }
bool pages_shown() { return DocumentInFront() && GetTmxView() == kPageView; }

const Commands kMassEditCommands{
    {.code = command("MECl"), .run = clear, .enabled = IsRegionSelected},
    {.code = command("METr"), .run = transpose, .enabled = all_voices_selected},
    {.code = command("MEAr"), .run = apply_articulation, .enabled = IsRegionSelected},
    {.code = command("MELa"), .run = move_layers, .enabled = all_voices_selected},
    {.code = command("MSpN"), .run = space_notes, .enabled = IsRegionSelected},
    {.code = command("MURs"), .run = fill_with_rests, .enabled = IsRegionSelected},
    {.code = command("MUSl"), .run = remove_slur_adjustments, .enabled = IsRegionSelected},
    {.code = command("MRAd"), .run = MMEditAddMeas, .enabled = DocumentInFront},
    {.code = command("MRIn"), .run = insert_measures, .enabled = IsRegionSelected},
    {.code = command("MRDe"), .run = delete_measures, .enabled = IsRegionSelected},
    {.code = command("xRDe"), .run = delete_measures, .enabled = IsRegionSelected},
    {.code = command("MEFi"), .run = fit_measures, .enabled = pages_shown},
    {.code = command("PgSS"), .run = space_systems, .enabled = pages_shown},
};

}  // namespace

bool MMEditClear(const TMXREGION& region) {
    const auto erase = [](const TMXREGION& run) { return MMEraseRegion(run, Gap::kRests, true); };
    if (!edit_region(region, kUndoClear, erase)) return false;
    gSimpleEntryCursor.AdjustCaretMeasure(region.start.measure, int16_t(RegionMeasures(region).size()));
    return true;
}

bool MMEditDeleteMeas(const TMXREGION& region) {
    if (region.IsOrvenaRegionEmpty()) return false;
    CancellableEdit edit(kUndoDeleteMeasures);
    KeepRepeatsAround(region.start.measure, region.end.measure);
    if (!MMDeleteRegion(region)) return false;
    edit.end();
    show_result();
    return true;
}

bool MMEditInsMeas(const TMXMUSICPOINT& before) {
    return before.measure > 0 && add_and_show({.count = HowManyMeasDlg(), .before = before.measure});
}

bool MMEditAddMeas() { return add_and_show({.count = AddMeasureDialog()}); }
