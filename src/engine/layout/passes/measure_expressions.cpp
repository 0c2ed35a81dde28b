#include "engine/layout/passes/measure_expressions.h"

#include <algorithm>

#include "engine/engraving/expressions/shown_expression.h"
#include "engine/engraving/items/drawn_item.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/layout/passes/cell_pass.h"
#include "engine/reports/drawn_system.h"
#include "engine/score/marks/baselines.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/marks/separates.h"
#include "engine/score/staves/staff_lists.h"

namespace {

// An assignment on one staff.
class PlacedExpression {
public:
    PlacedExpression(const MeasExprAssign& assignment, const CellPass& cell)
        : assignment_(assignment), cell_(cell), aside_(assignment.horzOffset), up_(assignment.vertOffset) {
        SEPARATES_DYNAMIC own;
        if (assignment.has(kExpressionPlacedPerStaff) &&
            own.FindSEPARATES(cell.pass.measure, cell.staff, assignment.posID) >= 0)
            aside_ += own.horz(), up_ += own.vert();
    }

    // None when it belongs to the other piece of a split measure.
    std::optional<EPOINT> place(const MeasExprAlign& align) const {
        const std::optional<OVPU> x = is_time_based(align.type) ? at_time() : beside(align.type);
        if (!x) return {};
        const OVPU height = HeightOfReference(align.vertRef, cell_.reference,
                                              cell_.definition.GetHarmonicMidLine(cell_.reference),
                                              cell_.system.tracker.system, cell_.staff);
        return EPOINT{*x + OVPU(align.horzOffset), height + OVPU(align.vertOffset + up_)};
    }

    // Staff styles count where it stands.
    bool staff_allows(const MeasExprAlign& align) const {
        const STAFFSPEC there(cell_.staff, cell_.pass.measure, is_time_based(align.type) ? time() : ODU());
        // An ossia shows also a hidden staff.
        if (there.has(kStaffIsHidden) && !cell_.definition.has(kStaffIsHidden)) return false;
        if (!there.has(kStaffExpressionsOnlyForced)) return true;
        const int16_t list = assignment_.has(kExpressionOnOneStaff) ? int16_t(0) : assignment_.staffOrList;
        return list && SearchScorePartsStaffLists(list, cell_.staff, kForcedScoreStaffListTag,
                                                  kForcedPartsStaffListTag, cell_.system.tracker.staffList,
                                                  cell_.markSlot);
    }

private:
    ODU time() const { return ODU(std::max(aside_, 0)); }

    // A time before the measure's start is a distance.
    std::optional<OVPU> at_time() const {
        if (!cell_.shows(time())) return {};
        return cell_.x_of(time()) + OVPU(std::min(aside_, 0));
    }

    std::optional<OVPU> beside(int16_t alignment) const {
        const MEASUREPASS& pass = cell_.pass;
        if (alignment == kAtMeasureEnd ? pass.is_cut() : pass.is_continued()) return {};
        const MeasurePoints points{
            cell_.barlineX,   pass.metreX != 0 ? cell_.own(pass.metreX) : cell_.musicLeft,
            cell_.left,       cell_.musicLeft,
            cell_.musicRight, cell_.right};
        return PointOfAlignment(alignment, points) + OVPU(aside_);
    }

    const MeasExprAssign& assignment_;
    const CellPass& cell_;
    int32_t aside_, up_;  // OVPU; aside in ODU where it stands at a time
};

bool is_assigned(const MeasExprAssign& assignment, const SSYSINFO& system, int16_t staff, int16_t slot) {
    if (!assignment.exprID) return false;
    if (!assignment.staffOrList) return true;
    if (assignment.has(kExpressionOnOneStaff)) return assignment.staffOrList == staff;
    return SearchScorePartsStaffLists(assignment.staffOrList, staff, kScoreStaffListTag, kPartsStaffListTag,
                                      system.tracker.staffList, slot);
}

// Texts are laid out at the scale of each staff.
void DrawMeasExpr(const MeasExprAssign& assignment, int16_t inci, const CellPass& cell) {
    const int16_t measure = cell.pass.measure;
    const bool hidden = assignment.GetHidden(measure, cell.staff);
    if (hidden && !GState::CurGState.IsScreen()) return;
    const ShownExpression expression(assignment.exprID, assignment.has(kExpressionIsShape));
    const MeasExprAlign align = expression.definition().GetMeasExprAlign();
    const PlacedExpression placed(assignment, cell);
    const std::optional<EPOINT> at = placed.place(align);
    if (!expression.exists() || !at || !placed.staff_allows(align)) return;

    Meas_Att_Expression_Object report;
    report.item = inci, report.expression = assignment.exprID;
    report.horzOffset = assignment.horzOffset, report.vertOffset = assignment.vertOffset;
    report.position = *at;
    const SAVECOLOR color;
    cell.file(Reported(report, DLOBJ_MEASURE_EXPRESSION, kObjectMeasureExpression, [&] {
        SetItemColor(ECI_MEASURE_EXPRESSIONS, hidden, [&] { return assignment.GetLinkState(measure, inci); });
        expression.draw(cell.staff, *at, align.justify);
    }));
}

}  // namespace

OVPU PointOfAlignment(int16_t alignment, const MeasurePoints& points) {
    switch (alignment) {
        case kAtBarline:
            return points.barline;
        case kAtMetre:
            return points.metre;
        case kAtMeasure:
        case kAtMeasureToo:
            return points.start;
        case kBetweenBarlines:
            return (points.barline + points.end) / 2;
        case kCentredOnMusic:
            return (points.musicLeft + points.musicRight) / 2;
        case kAtMeasureEnd:
            return points.end;
        default:
            return points.musicLeft;
    }
}

OVPU HeightOfReference(int16_t reference, OVPU on_staff, OVPU middle_line, int16_t system, int16_t staff) {
    if (reference == kFromUpperBaseline)
        return middle_line +
               FetchBaselineDisp(kExpressionBaseline, system, staff, kExpressionAboveBaselineTag);
    if (reference == kFromLowerBaseline)
        return middle_line +
               FetchBaselineDisp(-kExpressionBaseline, system, staff, kExpressionBelowBaselineTag);
    return on_staff;
}

void DrawMeasureExpressions(const CellPass& cell) {
    MeasExprAssign assignment;
    for (int16_t inci = 0; assignment.LoadExprAssign(cell.pass.measure, inci); ++inci)
        if (is_assigned(assignment, cell.system, cell.staff, cell.markSlot))
            DrawMeasExpr(assignment, inci, cell);
}

void seq_dynamic(SSYSINFO& system, const ORVENASTATE&, const MEASUREPASS& pass) {
    if (!(DrawFlags & kDrawSmartShapes) || !MeasExprAssign::ExistMeasExprAssigns(pass.measure)) return;
    std::vector<MeasExprAssign> assignments;
    for (MeasExprAssign next; next.LoadExprAssign(pass.measure, int16_t(assignments.size()));)
        assignments.push_back(next);
    for (const ShownStaff& staff : ShownStaves(system, pass.measure)) {
        if ((pass.staff && staff.staff != pass.staff) || staff.staff == kTapTempoStaff) continue;
        for (int16_t inci = 0; inci < std::ssize(assignments); ++inci)
            if (const MeasExprAssign& assignment = assignments[size_t(inci)];
                is_assigned(assignment, system, staff.staff, staff.markSlot))
                DrawMeasExpr(assignment, inci, CellPass(system, staff, pass));
    }
}
