#include "app/tools/shapes/log_shape.h"

#include <utility>

#include "app/editing/shape_places.h"
#include "engine/engraving/shapes/kinds.h"
#include "engine/reports/find_entries.h"
#include "engine/reports/page_space.h"
#include "engine/score/marks/smart_shape_marks.h"

namespace {

constexpr STAFF_ASPECT kAspectOfPage{10000, 10000};

// Kinds that become each other when their ends are swapped. No tool makes those without a name.
constexpr std::pair<int16_t, int16_t> kMirroredKinds[] = {{kDecrescendoShape, kCrescendoShape},
                                                          {kDashedBracketDownShape, 32},
                                                          {kDashedBracketUpShape, 33},
                                                          {kSolidBracketUpShape, 31},
                                                          {kSolidBracketDownShape, 30},
                                                          {34, 35},
                                                          {36, 37}};

bool save_centre_of(const ShapeSegment& segment) {
    const uint16_t shape = segment.shape.number;
    SMARTSHAPEMEASMARK mark;
    mark.LoadSmartShapeMeasMark(shape, segment.system.firstMeasure);
    CENTERSHAPE stored;
    stored.LoadCenterSmartShape(shape, mark.centre);
    if (stored == segment.centreRecord) return false;
    if (!mark.centre) {
        mark.centre = CENTERSHAPE::NewCenterSmartShapeNum(shape);
        mark.SaveSmartShapeMeasMark(segment.system.firstMeasure);
    }
    segment.centreRecord.SaveCenterSmartShape(shape, mark.centre);
    return true;
}

}  // namespace

StaffPoint StaffPoint::FromDevice(EHPOINT place, STAFF_ASPECT aspect) {
    return {StaffPoint{device_to_page(place), kAspectOfPage}.in(aspect), aspect};
}

EPOINT StaffPoint::in(STAFF_ASPECT other) const {
    return {scaled(at.x, aspect.horizontal, other.horizontal), scaled(at.y, aspect.vertical, other.vertical)};
}

EHPOINT StaffPoint::device() const { return page_to_device(in(kAspectOfPage)); }

std::optional<LOGSHAPE> LOGSHAPE::Load(uint16_t number, uint16_t centre, int16_t system, SSTRACKPART part) {
    SMARTSHAPE shape;
    SSYSDISPINFO shown;
    if (!shape.Load(number) || !GetDispSSys(system, shown)) return {};
    LOGSHAPE log{ShapeSegment(shape, shown, centre), part};
    return log.Resolve() ? std::optional(std::move(log)) : std::nullopt;
}

bool LOGSHAPE::Resolve() {
    const std::unique_ptr<SSDRAWCONTEXT> drawn = ResolveSmartShapeContext(segment);
    if (!drawn) return false;
    points = drawn->points, aspect = drawn->aspect, context = drawn->SmartShapeAdjContext();
    for (const ShapeSide side : kShapeSides) {
        endContexts[side] = drawn->SmartShapeAdjContext(side);
        breakHolds[side] = !segment.has(side) && drawn->SmartShapeValidContext(break_adjustment(side).flags);
    }
    return true;
}

bool LOGSHAPE::SaveLogShape() const {
    const bool changed = SMARTSHAPE(shape().number) != shape();
    if (changed) SaveShapeWithMarks(shape());
    return (segment.type == kMiddleSegment && save_centre_of(segment)) || changed;
}

bool LOGSHAPE::DisableAutoConstrain() const { return shape().has(kKindIsDraggedFreely); }

// Above 0 when the start lies behind the end.
int32_t LOGSHAPE::CompareSmartEnds(EHPOINT mouse) const {
    const SSENDPT &start = shape().start.point, &end = shape().end.point;
    if (start.measure != end.measure) return start.measure - end.measure;
    if (!shape().is_on_entries())
        return start.position != end.position ? (ODU(start.position) - ODU(end.position)).value
                                              : shape().start.adjustment.x - shape().end.adjustment.x;
    const ENTREPORT* first = FindEntryReport(start.staff, start.measure, start.position);
    const ENTREPORT* last = FindEntryReport(end.staff, end.measure, end.position);
    if (!first || !last) return 0;
    if (first != last)
        return first->elapsed != last->elapsed ? (first->elapsed - last->elapsed).value
                                               : (first->bounds.left - last->bounds.left).value;
    const OVPU behind = device_to_page(mouse).x - to_ovpu((first->bounds.left + first->bounds.right) / 2);
    return tracked() == kShapeStart ? behind.value : -behind.value;
}

void LOGSHAPE::SortSmartEnds(EHPOINT mouse) {
    if (CompareSmartEnds(mouse) <= 0) return;
    SMARTSHAPE& turned = shape();
    const SSCTLPTADJ controls = turned.controls;
    turned.SwapSmartShapeEnds();
    trackPart = trackPart == kStartPart ? kEndPart : kStartPart;
    // The start gives a level line its height, and the end that was dragged had none of its own.
    if (turned.has(kHorizontalShape) && trackPart == kStartPart)
        turned.start.adjustment.y = turned.end.adjustment.y;
    if (turned.has(kKindIsHairpin)) turned.controls = controls;
    for (const auto& [one, other] : kMirroredKinds)
        if (turned.kind == one || turned.kind == other) turned.kind = turned.kind == one ? other : one;
}

bool LOGSHAPE::UpdateLogPartCode() {
    SSYSDISPINFO system = segment.system, shown;
    for (int16_t i = 0; GetDispSSys(GetDispSSysID(i), shown); ++i) {
        if (!HasShapeSide(GetSmartSegType(shape(), shown), tracked())) continue;
        system = shown;
        break;
    }
    segment = ShapeSegment(shape(), system);
    return Resolve();
}

void LOGSHAPE::CheckVertSync() {
    if (shape().has(kHorizontalShape) && segment.type == kWholeShape && shape().is_on_measures())
        shape().SyncVertical();
}
