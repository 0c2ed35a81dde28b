#include "app/tools/articulations/articulation_edits.h"

#include <algorithm>
#include <set>

#include "app/editing/notes/articulation_places.h"
#include "app/settings/choosers/selection_dialog.h"
#include "app/shell/current_view.h"
#include "app/tools/articulations/articulation_handles.h"
#include "app/tools/entry_search.h"
#include "app/tools/selection_table.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/score/entries/entry_details.h"
#include "engine/score/marks/articulations.h"
#include "engine/store/notices.h"
#include "engine/store/tables/entries.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "texts/2700-articulation-edits.h"

namespace {

// An entry, and where a click lay from it: in the units of its staff, upwards.
struct ClickedEntry {
    int32_t entry = 0;
    int16_t staff = 0, measure = 0;
    OVPU right, over_top, over_bottom;
};

ClickedEntry entry_for_mark(EHPOINT place, bool nearest) {
    IMTRACKER cell;
    const eEntryInfo info = FindEntryNear(place, nearest, cell);
    if (!info.entnum) return {};
    const ESCALING scaling(float(cell.staffScale) / 100);
    const GState& state = GState::CurGState;
    return {info.entnum,
            cell.staff,
            cell.measure,
            state.HUNITtoOVPU_X(place.h - info.hardX),
            state.HUNITtoOVPU_Y(info.hardTop - place.v),
            state.HUNITtoOVPU_Y(info.hardBottom - place.v)};
}

void show_changed_marks() {
    notices::times_settled(false);
    NewUpdateMusicView(kUpdateNow);
}

}  // namespace

int16_t SelectArticulation(WindowRef parent, int16_t number) {
    bool edited = false;
    Edit edit(kUndoSelectArticulation);
    ArticulationSelectionDialog(parent, &number, &edited, false);
    edit.end();
    if (edited) NewUpdateMusicView(kUpdateNow);
    return number;
}

bool NewArticulation(EHPOINT place, bool nearest) {
    const ClickedEntry clicked = entry_for_mark(place, nearest);
    const int16_t number = clicked.entry ? SelectArticulation(nullptr) : int16_t(0);
    ARTICULATION definition;
    if (!number || !definition.LoadArticulation(number)) return false;

    // A column begins as far over the top note as the click lay over the bottom one, and so spans the chord.
    const bool from_top = definition.repeat() == kRowOfSymbols ||
                          (definition.has(kArticulationFromTop) && definition.repeat() != kColumnOfSymbols);
    Edit edit(kUndoNewArticulation);
    const int16_t index = AttachArticulation(clicked.entry, number, clicked.right,
                                             from_top ? clicked.over_top : clicked.over_bottom);
    if (index < 0) return false;
    ApplyAutomaticSpacing(clicked.measure, clicked.measure, clicked.staff);
    edit.end();

    show_changed_marks();
    if (SELECTIONS* handle = FindArticHandle(clicked.entry, index)) SelectTable().ShiftSelect(*handle, false);
    SelectTable().sel_update();
    return true;
}

bool DeleteArticulations() {
    std::set<std::pair<int32_t, int16_t>, std::greater<>>
        marks;  // an entry's last first, so the others keep their numbers
    std::set<int16_t> measures;
    for (const SELECTIONS& handle : SelectTable().selected()) {
        if (ArticKindOf(handle) != kArticMainHandle) continue;
        marks.emplace(handle.GetEntryNumber(), handle.inci);
        measures.insert(ArticStuffOf(handle).measure);
    }
    if (marks.empty()) return false;

    Edit edit(kUndoDeleteArticulation);
    for (const auto& [number, index] : marks) {
        HENTRY entry;
        if (!entry.LoadEntry(number) || !ArticAssign::DeleteArticAssign(number, index)) continue;
        ClearEmptyDetailFlags(number, entry.flags, entry.flags2, kHasArticulations, 0);
        entry.SaveEntry();
    }
    for (const int16_t measure : measures) ApplyAutomaticSpacing(measure);
    edit.end();
    SelectTable().clr_select();
    show_changed_marks();
    return true;
}

bool ClearArticulationPos() {
    bool any = false;
    Edit edit(kUndoResetArticulation);
    for (const SELECTIONS& handle : SelectTable().selected()) {
        HENTRY entry;
        ArticAssign assignment;
        if (!entry.LoadEntry(handle.GetEntryNumber()) ||
            !assignment.LoadArticAssign(entry.entnum, handle.inci))
            continue;
        PlaceArticulation(entry, assignment, 0, 0);
        assignment.SaveArticAssign(entry.entnum, handle.inci);
        any = true;
    }
    if (edit.end()) NewUpdateMusicView(kUpdateSoon);
    return any;
}
