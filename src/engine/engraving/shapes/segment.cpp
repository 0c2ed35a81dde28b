#include "engine/engraving/shapes/segment.h"

#include <algorithm>

#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/find_entries.h"

namespace {

const SSENDPT& point_of(const SMARTSHAPE& shape, ShapeSide side) {
    return (side == kShapeStart ? shape.start : shape.end).point;
}

ODU time_of(const SMARTSHAPE& shape, ShapeSide side) {
    const SSENDPT& end = point_of(shape, side);
    const ENTREPORT* drawn =
        shape.is_on_measures() ? nullptr : FindEntryReport(end.staff, end.measure, end.position);
    return drawn ? drawn->elapsed : shape.time_of_end(side == kShapeStart);
}

// An end in the piece of a split measure that another system shows counts as one in the measure beyond.
int measure_of(const SMARTSHAPE& shape, ShapeSide side, const SSYSDISPINFO& system) {
    const SSENDPT& end = point_of(shape, side);
    const bool may_be_before = system.firstSplit && end.measure == system.firstMeasure;
    const bool may_be_after = system.lastSplit && end.measure == system.lastMeasure;
    if (!may_be_before && !may_be_after) return end.measure;
    const int before = end.measure - 1, after = end.measure + 1;
    IMTRACKER cell, of_entry;
    if (FindSysIMT(system.system, end.staff, end.measure, &cell) < 0) return may_be_before ? before : after;
    const ODU time = time_of(shape, side);
    const bool early = may_be_before && time < cell.IMTStartODU();
    if (shape.is_on_measures())
        return early ? before : may_be_after && time > cell.IMTEndODU() ? after : end.measure;
    if (FindEntryReport(end.staff, end.measure, end.position, &of_entry) && of_entry.system == system.system)
        return end.measure;
    return early || !may_be_after ? before : after;
}

}  // namespace

bool EndsBeforeMeasure(const SMARTSHAPE& shape, int16_t measure) {
    constexpr ODU kAtFirstNote = 128;
    constexpr OVPU kHead = 28;
    const PRESET_SMART_SHAPE kind = shape.preset();
    const bool leads_up = shape.has(kKindIsHairpin) || kind == kTrillShape || kind == kTrillLineShape;
    return leads_up && shape.is_on_measures() && shape.end.point.measure == measure &&
           shape.time_of_end(false) <= kAtFirstNote && OVPU(shape.end.adjustment.x) <= kHead;
}

SMARTSEG_TYPE GetSmartSegType(const SMARTSHAPE& shape, const SSYSDISPINFO& system) {
    for (const ShapeSide side : kShapeSides)
        if (!point_of(shape, side).staff || !point_of(shape, side).measure) return kNoSegment;
    const int start = measure_of(shape, kShapeStart, system), end = measure_of(shape, kShapeEnd, system);
    if (std::min<int>(end, system.lastMeasure) < std::max<int>(start, system.firstMeasure)) return kNoSegment;
    if (start >= system.firstMeasure) return end <= system.lastMeasure ? kWholeShape : kFirstSegment;
    return end <= system.lastMeasure ? kLastSegment : kMiddleSegment;
}

ShapeSegment::ShapeSegment(const SMARTSHAPE& shape, const SSYSDISPINFO& system, uint16_t centre)
    : shape(shape), system(system), centre(centre), type(GetSmartSegType(shape, system)) {
    if (type == kMiddleSegment) centreRecord.LoadCenterSmartShape(shape.number, centre);
    const auto place = [&](ShapeSide side) {
        return MEASPOINT(point_of(shape, side).measure,
                         shape.is_on_entries() ? time_of(shape, side) : ODU(0));
    };
    staves[kShapeStart].LoadStaffSpec(shape.start.point.staff, place(kShapeStart));
    if (shape.end.point.staff == shape.start.point.staff) {
        staves[kShapeEnd] = staves[kShapeStart];
        staves[kShapeEnd].ReloadStaffSpec(place(kShapeEnd));
    } else {
        staves[kShapeEnd].LoadStaffSpec(shape.end.point.staff, place(kShapeEnd));
    }
}

const SSENDPTADJ& ShapeSegment::break_adjustment(ShapeSide side) const {
    if (type == kMiddleSegment) return side == kShapeStart ? centreRecord.start : centreRecord.end;
    return (type == kFirstSegment ? shape.start : shape.end).breakAdjustment;
}

const SSCTLPTADJ& ShapeSegment::control_adjustment() const {
    switch (type) {
        case kFirstSegment:
            return shape.start.controls;
        case kLastSegment:
            return shape.end.controls;
        case kMiddleSegment:
            return centreRecord.controls;
        default:
            return shape.controls;
    }
}
