#include <algorithm>

#include "app/editing/clips/failure.h"
#include "app/editing/clips/paste.h"
#include "app/editing/clips/shown_staves.h"
#include "engine/libraries/packets/clip_packets.h"
#include "engine/libraries/packets/measure_packets.h"
#include "engine/records/staff_lists.h"
#include "engine/score/measures/measure.h"
#include "engine/score/staves/staff_lists.h"
#include "engine/score/time/regions.h"

namespace clips {
namespace {

bool fills_score(const Paste& paste) {
    return std::ssize(paste.staves) == CountInstruments(kScoreStaves, kStaffTrack);
}

ShowStaffList staves_of_expression(Paste& paste, const MeasExprAssign& expression) {
    ShowStaffList list;
    if (expression.staffOrList && !expression.has(kExpressionOnOneStaff))
        return PastedStaffList(paste, expression.staffOrList);
    if (!expression.staffOrList && fills_score(paste)) return StavesShowing(expression);
    for (const PastedStaff& staff : paste.staves)
        if (!expression.staffOrList || expression.staffOrList == staff.from.number)
            AddShownStaff(list, staff.staff);
    return list;
}

bool is_same_expression(const MeasExprAssign& a, const MeasExprAssign& b) {
    return a.exprID == b.exprID && a.has(kExpressionIsShape) == b.has(kExpressionIsShape) &&
           std::abs(a.horzOffset - b.horzOffset) <= 1 && std::abs(a.vertOffset - b.vertOffset) <= 1;
}

// Answers its measure; 0 when it lies outside of the copied time.
int16_t place_expression(const Paste& paste, const ClipMeasure& from, MeasExprAssign& expression) {
    const PastedStaff* staff =
        expression.has(kExpressionOnOneStaff) ? paste.find(expression.staffOrList) : nullptr;
    const TimeMapping& time = staff ? staff->time : paste.time;
    const auto source = int16_t(from.packet->cmper);
    if (expression.IsHorzOffsetODU(false)) {
        const MEASPOINT point(source, ODU(expression.horzOffset));
        expression.horzOffset = saturated<int16_t>(time(point).odu.value);
        return time.from.holds(point) ? time(point).measure : int16_t(0);
    }
    // It keeps its distance from the barline, in the measure where its time has come.
    const MEASPOINT point(source, ODU(scaled(expression.horzOffset, from.length.value,
                                             std::max<int>(from.packet->record.width, 1))));
    return time.from.holds(point) ? time(point).measure : int16_t(0);
}

// One that is there already comes to show on the pasted staves too.
void paste_expression(Paste& paste, const ClipMeasure& from, MeasExprAssign expression) {
    ShowStaffList staves = staves_of_expression(paste, expression);
    if (staves.IsListEmpty()) return;
    expression.exprID =
        paste.definitions.LoadExpressionDefinition(!expression.has(kExpressionIsShape), expression.exprID);
    const int16_t measure = expression.exprID ? place_expression(paste, from, expression) : int16_t(0);
    if (!measure) return;
    NeedMeasure(measure);

    MeasExprAssign there;
    for (int16_t inci = 0; there.LoadExprAssign(measure, inci); ++inci) {
        if (!is_same_expression(there, expression)) continue;
        ShowStaffList both = StavesShowing(there);
        both.MergeList(staves);
        ShowOnStaves(there, both);
        there.SaveExprAssign(measure, inci);
        return;
    }
    ShowOnStaves(expression, staves);
    expression.CreateExprAssignAndUpdateMeasFlag(measure);
}

bool hang_on_copy(const Paste& paste, SSENDPT& end) {
    const auto copy = paste.copies.find({end.staff, end.measure, end.position});
    const auto arrival =
        copy == paste.copies.end() ? paste.arrivals.end() : paste.arrivals.find(copy->second);
    if (arrival == paste.arrivals.end()) return false;
    end = {paste.find(end.staff)->staff, arrival->second, arrival->first};
    return true;
}

bool move_in_time(const Paste& paste, SMARTSHAPE& shape) {
    const PastedStaff* staff = paste.find(shape.start.point.staff);
    if (!staff) return false;
    const Timeline& source = staff->time.from;
    const MEASPOINT start(shape.start.point.measure, ODU(shape.start.point.position));
    const MEASPOINT end(shape.end.point.measure, ODU(shape.end.point.position));
    // It may end just where the clip does.
    const Timeline::Span& last = source.spans().back();
    const auto last_measure = int16_t(source.first() + std::ssize(source.spans()) - 1);
    const MEASPOINT behind =
        last.closes ? MEASPOINT(int16_t(last_measure + 1), 0) : MEASPOINT(last_measure, last.end);
    if (!source.holds(start) || !(source.holds(end) || end == behind) || end.measure < start.measure)
        return false;

    const MEASPOINT from = staff->time(start), to = staff->time(end);
    NeedMeasure(std::max(from.measure, to.measure));
    shape.SetMeasStartPt({staff->staff, from.measure, from.odu});
    shape.SetMeasEndPt({staff->staff, to.measure, to.odu});
    return true;
}

void paste_shape(Paste& paste, const ClipShape& from) {
    SMARTSHAPE shape = from.shape;
    const PastedStaff* staff = paste.find(shape.start.point.staff);
    if (!staff || shape.IsLyricBasedSmartShape()) return;
    if (shape.is_on_entries()
            ? !hang_on_copy(paste, shape.start.point) || !hang_on_copy(paste, shape.end.point)
            : !paste.switches.staffItems.has(kSmartShapeItem) || !move_in_time(paste, shape))
        return;
    if (shape.end.point.measure < shape.start.point.measure) shape.SwapSmartShapeEnds();
    if (!shape.is_on_entries() || !shape.BendHatToBendCurve(staff->from.instrument != nullptr))
        shape.lineStyle = paste.definitions.line_style(shape.lineStyle);
    const uint16_t number = CreateSmartShape(shape);
    if (!number) throw PasteFailure{PasteFailure::kNoRoom};

    for (const auto& [source, centre] : from.centres) {
        const int measure = shape.start.point.measure + source - from.shape.start.point.measure;
        if (measure < shape.start.point.measure || measure > shape.end.point.measure) continue;
        const SMARTSHAPEMEASMARK mark{number, CENTERSHAPE::NewCenterSmartShapeNum(number)};
        centre.SaveCenterSmartShape(number, mark.centre);
        mark.SaveSmartShapeMeasMark(int16_t(measure));
    }
}

}  // namespace

ShowStaffList PastedStaffList(Paste& paste, int16_t number) {
    const ShowStaffList source = paste.definitions.ReadStaffList(number);
    const std::vector<int16_t> score = RegionStaves(MakeStackRegion(kScoreStaves, 1, 1));
    const int16_t top = paste.staves.front().staff, bottom = paste.staves.back().staff;
    ShowStaffList list;
    list.name = source.name;
    for (const int16_t tag :
         {kScoreStaffListTag, kForcedScoreStaffListTag, kPartsStaffListTag, kForcedPartsStaffListTag})
        for (const int16_t value : *source.list(tag)) {
            if (value == SHOW_ON_TOP_STAFF) {
                list.AddListElement(tag, !score.empty() && top == score.front() ? value : top);
            } else if (value == SHOW_ON_BOTTOM_STAFF) {
                list.AddListElement(tag, !score.empty() && bottom == score.back() ? value : bottom);
            } else if (value == SHOW_ON_ALL_STAVES && fills_score(paste)) {
                list.AddListElement(tag, value);
            } else {
                for (const PastedStaff& staff : paste.staves)
                    if (value == SHOW_ON_ALL_STAVES || value == staff.from.number)
                        list.AddListElement(tag, staff.staff);
            }
        }
    return list;
}

void PasteMeasureExpressions(Paste& paste) {
    if (!paste.switches.staffItems.has(kExpressionItem)) return;
    for (const ClipMeasure& measure : paste.clip.measures)
        ForEachItem<MEASEXPRASSIGNLIB>(paste.clip, measure, [&](const MEASEXPRASSIGNLIB& packet) {
            paste_expression(paste, measure, packet.record);
        });
}

void PasteSmartShapes(Paste& paste) {
    for (const ClipShape& shape : paste.clip.shapes) paste_shape(paste, shape);
}

}  // namespace clips
