#include "app/tools/expressions/expression_moves.h"

#include <algorithm>
#include <utility>

#include "app/editing/cell_geometry.h"
#include "app/shell/current_view.h"
#include "app/tools/draggers.h"
#include "app/tools/expressions/expression_handles.h"
#include "app/tools/nudges.h"
#include "app/tools/selection_table.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/reports/cell.h"
#include "engine/reports/highlights.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/marks/separates.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/notices.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "texts/2500-expression-edits.h"

namespace {

bool is_on_each_staff_alone(const ExpressionSelection& it) {
    return MeasExprAssign(it.measure, it.inci).has(kExpressionPlacedPerStaff);
}

// Those that go along with the selected ones, too.
std::vector<SELECTIONS*> handles_that_move() {
    std::vector<ExpressionSelection> shared;
    for (const SELECTIONS& handle : SelectTable().selected())
        if (const ExpressionSelection& it = ExpressionOf(handle); !it.entry && !is_on_each_staff_alone(it))
            shared.push_back(it);
    const auto goes_along = [&](ExpressionSelection it) {
        return std::ranges::any_of(shared, [&](const ExpressionSelection& selected) {
            it.staff = selected.staff;
            return it == selected;
        });
    };
    std::vector<SELECTIONS*> handles;
    for (SELECTIONS& handle : SelectTable().active())
        if (handle.selected || goes_along(ExpressionOf(handle))) handles.push_back(&handle);
    return handles;
}

std::vector<uint32_t> objects_that_move() {
    std::vector<uint32_t> objects;
    for (const SELECTIONS* handle : handles_that_move()) objects.push_back(handle->objectID);
    return objects;
}

void show_attachments(HILITE_TYPE type) {
    for (const SELECTIONS& handle : SelectTable().selected()) {
        const ExpressionSelection& it = ExpressionOf(handle);
        if (it.entry)
            HiliteEntry(it.staff, it.measure, it.entry, type);
        else if (IMTRACKER cell; find_imt(it.staff, it.measure, &cell) >= 0)
            cell.Report_Object::Hilite(type);  // its own would select the measure
    }
}

class ExpressionDragger : public TmxObjectDragger {
public:
    explicit ExpressionDragger(bool show_attachment)
        : TmxObjectDragger(objects_that_move()), show_attachment_(show_attachment) {}

private:
    bool StartDrag() override {
        if (show_attachment_) show_attachments(kHiliteFill);
        return TmxObjectDragger::StartDrag();
    }
    bool TrackCallBack() override {
        const EHPOINT total = drag().total.dots;
        for (SELECTIONS* handle : handles_that_move())
            handle->handle = {handle->drag_origin.v + total.v, handle->drag_origin.h + total.h};
        return TmxObjectDragger::TrackCallBack();
    }
    bool EndDrag() override {
        if (show_attachment_) show_attachments(kHiliteNone);
        return TmxObjectDragger::EndDrag();
    }

    const bool show_attachment_;
};

// ---- offsets

int16_t moved_offset(int offset, OVPU by) { return saturated<int16_t>(int64_t(offset) + by.value); }

DUNIT dots_of(OVPU distance, const IMTRACKER& cell) {
    const ESCALING scaling(float(cell.staffScale) / 100);
    return GState::CurGState.OVPUtoHUNIT_X(distance);
}

// For an offset that is a time, or a distance before the measure: what stands so many dots beside it.
int moved_time(const IMTRACKER& cell, int offset, DUNIT right) {
    const auto x_of = [&](ODU time) {
        return cell.CellToDevice({cell.x + cell.IMTOduToOvpu(time, false), cell.topLine}).h;
    };
    const DUNIT start = x_of(0);
    const DUNIT x = right + (offset < 0 ? start + dots_of(OVPU(offset), cell) : x_of(ODU(offset)));
    if (x < start) return DotsInStaff({0, x - start}, cell.staffScale).x.value;
    ODU time = CalcODUFromX(cell, x);
    if (time == kMeasureEnd) time = TIMESIG(cell.staff, cell.measure).CalcTotalDuration();
    return time != ODU(offset) ? time.value : offset + (right > 0 ? 1 : -1);
}

void move_on_note(const ExpressionSelection& it, EPOINT by) {
    NoteExprAssign assignment;
    if (!assignment.LoadExprAssign(it.entry, it.inci)) return;
    assignment.SetHorzOffset(moved_offset(assignment.horzOffset, by.x));
    assignment.vertOffset = moved_offset(assignment.vertOffset, by.y);
    assignment.SaveExprAssign(it.entry, it.inci, false, kLinkPositions);
}

void move_in_measure(const ExpressionSelection& it, const IMTRACKER& cell, EHPOINT dots) {
    MeasExprAssign assignment;
    if (!assignment.LoadExprAssign(it.measure, it.inci)) return;
    const EPOINT by = DotsInStaff(dots, cell.staffScale);
    const auto moved_aside = [&](int offset) {
        if (dots.h == 0) return offset;
        return assignment.IsHorzOffsetODU(false) ? moved_time(cell, offset, dots.h) : offset + by.x.value;
    };
    if (!assignment.has(kExpressionPlacedPerStaff)) {
        assignment.SetHorzOffset(saturated<int16_t>(moved_aside(assignment.horzOffset)));
        assignment.vertOffset = moved_offset(assignment.vertOffset, by.y);
        assignment.SaveExprAssign(it.measure, it.inci, false, kLinkPositions);
        return;
    }
    // What a staff has is added to what all have.
    SEPARATES_DYNAMIC own;
    const int16_t place = own.FindSEPARATES(it.measure, it.staff, assignment.posID);
    if (place < 0 && !assignment.posID) {
        own.words[1] = assignment.posID = MeasExprAssign::FreePosID(it.measure);
        assignment.SaveExprAssign(it.measure, it.inci);
    }
    const int shared = assignment.horzOffset;
    own.set_offset(saturated<int16_t>(moved_aside(shared + own.horz()) - shared),
                   moved_offset(own.vert(), by.y));
    own.SaveSEPARATES(it.measure, place, MeasExprAssign::IsIndividualPositioningLinked(it.measure, it.inci),
                      false, kLinkPositions);
}

void move_expressions_by(EHPOINT dots) {
    Edit edit(kUndoMoveExpression);
    AlterExpressionSelection(dots);
    if (!edit.end()) return;
    notices::times_settled(false);
    NewUpdateMusicView(kUpdateSoon);
}

}  // namespace

void AlterExpressionSelection(EHPOINT dots) {
    if (dots == EHPOINT()) return;
    std::vector<std::pair<int16_t, int16_t>> moved;  // on all staves at once
    for (const SELECTIONS& handle : SelectTable().selected()) {
        const ExpressionSelection& it = ExpressionOf(handle);
        IMTRACKER cell;
        if (find_imt(it.staff, it.measure, &cell) < 0) continue;
        if (it.entry) {
            move_on_note(it, DotsInStaff(dots, cell.staffScale));
        } else if (is_on_each_staff_alone(it)) {
            move_in_measure(it, cell, dots);
        } else if (const std::pair key(it.measure, it.inci); !std::ranges::count(moved, key)) {
            moved.push_back(key);
            move_in_measure(it, cell, dots);
        }
    }
}

void DragExpressions(EHPOINT start, bool show_attachment) {
    ExpressionDragger dragger(show_attachment);
    if (dragger.TrackMouse(start, kConstrainByShift)) move_expressions_by(dragger.drag().total.dots);
}

void NudgeExpressions(int32_t arrow) {
    if (KEYNUDGE::IsNudgeKey(arrow)) move_expressions_by(DotOfArrow(arrow));
}

bool ExpressionDragHelper::EndDrag(EHPOINT start, EHPOINT end, bool moved) {
    if (moved) move_expressions_by({end.v - start.v, end.h - start.h});
    return true;
}
