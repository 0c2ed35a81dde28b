#include "app/tools/articulations/articulation_moves.h"

#include <algorithm>

#include "app/shell/current_view.h"
#include "app/tools/draggers.h"
#include "app/tools/nudges.h"
#include "app/tools/selection_table.h"
#include "engine/reports/highlights.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "platform/event.h"
#include "texts/2700-articulation-edits.h"

namespace {

void shift_offset(int16_t& offset, OVPU by) { offset = saturated<int16_t>(int64_t(offset) + by.value); }

// From where it shows.
void move_whole(ArticAssign& assignment, const ArticSelectStuff& drawn, EPOINT by) {
    shift_offset(assignment.horzOffset, by.x);
    if (by.y == 0) return;
    const OVPU up = by.y + drawn.pushed;
    shift_offset(assignment.vertOffset, drawn.countsDown ? -up : up);
    if (drawn.column) shift_offset(assignment.lowerEnd, up);
    // With that offset it would count as never moved.
    if (drawn.hangsUnlessMoved &&
        assignment.vertOffset == ARTICULATION(int16_t(assignment.articNum)).first_offset())
        shift_offset(assignment.vertOffset, OVPU(by.y > 0 ? 1 : -1));
}

void move_row_end(ArticAssign& assignment, EPOINT by) {
    shift_offset(assignment.stretch, std::max(by.x, -OVPU(assignment.stretch)));
}

// The column slants towards its end.
void move_column_end(ArticAssign& assignment, const ArticSelectStuff& drawn, EPOINT by) {
    shift_offset(assignment.lowerEnd, by.y);
    const int spaces = std::max((drawn.start.y - drawn.end.y - by.y) / kStaffSpace, 1);
    assignment.stretch = saturated<int16_t>((drawn.end.x + by.x - drawn.start.x).value / spaces);
}

void show_entries_of_marks(HILITE_TYPE type) {
    for (const SELECTIONS& handle : SelectTable().selected())
        HiliteEntry(ArticStuffOf(handle).staff, ArticStuffOf(handle).measure, handle.GetEntryNumber(), type);
}

// Whole marks only move as pictures until the drag ends; one that changes its length is drawn anew.
class ArticulationDragger : public TmxObjectDragger {
public:
    ArticulationDragger(const ArticulationMove& move, bool show_entries)
        : move_(move), show_entries_(show_entries) {}

private:
    bool StartDrag() override {
        if (show_entries_) show_entries_of_marks(kHiliteFill);
        return TmxObjectDragger::StartDrag();
    }
    bool TrackCallBack() override {
        if (!move_.stretches()) return TmxObjectDragger::TrackCallBack();
        move_.AlterSelectedArticulations(drag().total.dots);
        NewUpdateMusicView(kUpdateNow | kUpdateCurrentWindow);
        if (show_entries_) show_entries_of_marks(kHiliteFill);
        SelectTable().DrawSelectionCrosshairs(true);
        return true;
    }
    bool EndDrag() override {
        if (show_entries_) show_entries_of_marks(kHiliteNone);
        SelectTable().DrawSelectionCrosshairs(false);
        return TmxObjectDragger::EndDrag();
    }

    const ArticulationMove& move_;
    const bool show_entries_;
};

void move_marks_by(const ArticulationMove& move, EHPOINT dots, int32_t undo_name) {
    Edit edit(undo_name);
    move.AlterSelectedArticulations(dots);
    edit.end();
    NewUpdateMusicView(kUpdateSoon);
}

}  // namespace

// An end whose start is selected too goes along with that.
ArticulationMove::ArticulationMove() {
    for (const SELECTIONS& handle : SelectTable().selected()) {
        Moved mark{handle.GetEntryNumber(), handle.inci, ArticKindOf(handle), ArticStuffOf(handle), {}};
        const bool goes_along =
            !moved_.empty() && moved_.back().entry == mark.entry && moved_.back().index == mark.index;
        if (!goes_along && mark.before.LoadArticAssign(mark.entry, mark.index)) moved_.push_back(mark);
    }
}

bool ArticulationMove::stretches() const {
    return std::ranges::any_of(moved_, [](const Moved& mark) { return mark.kind != kArticMainHandle; });
}

void ArticulationMove::AlterSelectedArticulations(EHPOINT dots) const {
    for (const Moved& mark : moved_) {
        const EPOINT by = DotsInStaff(dots, mark.drawn.scale);
        ArticAssign assignment = mark.before;
        if (mark.kind == kArticMainHandle) move_whole(assignment, mark.drawn, by);
        if (mark.kind == kArticRowEnd) move_row_end(assignment, by);
        if (mark.kind == kArticColumnEnd) move_column_end(assignment, mark.drawn, by);
        assignment.SaveArticAssign(mark.entry, mark.index);
    }
}

void DragArticulations(EHPOINT start, bool show_entries) {
    const ArticulationMove move;
    Edit edit(kUndoDragArticulation);
    ArticulationDragger dragger(move, show_entries);
    if (!dragger.TrackMouse(start, kConstrainByShift)) return;
    move_marks_by(move, dragger.drag().total.dots, kUndoDragArticulation);
    edit.end();
}

void ArticDoNudge(int32_t arrow) {
    move_marks_by(ArticulationMove(), DotOfArrow(arrow), kUndoNudgeArticulation);
}

bool ArticulationDragHelper::EndDrag(EHPOINT start, EHPOINT end, bool moved) {
    if (moved) move_marks_by(move_, {end.v - start.v, end.h - start.h}, kUndoDragArticulation);
    return true;
}
