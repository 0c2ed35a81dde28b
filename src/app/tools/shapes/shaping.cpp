// Shaping a logged segment by hand: all is stored as distances from where it would lie by itself.

#include <cmath>

#include "app/tools/shapes/log_shape.h"

namespace {

constexpr double kSlurLengthInInsets = 2048;

// The line between a segment's ends.
class ShapeChord {
public:
    explicit ShapeChord(const LOGSHAPE& log) {
        const EPOINT from = log.points.ends[kShapeStart].point, to = log.points.ends[kShapeEnd].point;
        const double dx = double(to.x - from.x), dy = double(to.y - from.y), length = std::hypot(dx, dy);
        if (length > 0) cosine_ = dx / length, sine_ = dy / length;
        span_ = log.shape().has(kSlurAlongItsLine) ? length : dx;
    }

    // A distance along the line and across it.
    DPOINT turned(EPOINT by) const {
        const double x = double(by.x), y = double(by.y);
        return {x * cosine_ + y * sine_, y * cosine_ - x * sine_};
    }
    DPOINT from(EPOINT origin, EPOINT place) const {
        return turned({place.x - origin.x, place.y - origin.y});
    }
    double inset(double along) const { return span_ != 0 ? along * kSlurLengthInInsets / span_ : along; }

private:
    double cosine_ = 1, sine_ = 0, span_ = 0;
};

int16_t control_value(double v) { return saturated<int16_t>(rounded(v)); }

// What moves at all moves by one.
OVPU control_step(double v) { return OVPU(rounded(v) ? rounded(v) : (v > 0) - (v < 0)); }

}  // namespace

SSENDPTADJ& LOGSHAPE::break_adjustment(ShapeSide side) {
    return const_cast<SSENDPTADJ&>(segment.break_adjustment(side));
}

SSCTLPTADJ& LOGSHAPE::control_adjustment() { return const_cast<SSCTLPTADJ&>(segment.control_adjustment()); }

// The values that draw the curve, the opening or the peak as it is now.
SSCTLPTADJ LOGSHAPE::GetSmartShapeControls() const {
    SSCTLPTADJ controls = segment.control_adjustment();
    if (controls.flags.is_on() && controls.flags.GetContext() == context) return controls;
    const ShapeChord chord(*this);
    const DPOINT first = chord.from(points.ends[kShapeStart].point, points.controls[0]);
    const DPOINT second = chord.from(points.ends[kShapeEnd].point, points.controls[1]);
    if (shape().IsSmartShapeSlur())
        controls = {control_value(chord.inset(first.x)), control_value(first.y),
                    control_value(chord.inset(second.x)), control_value(second.y)};
    else if (shape().has(kKindHasPeak))
        controls = {.y1 = control_value(first.y), .y2 = control_value(first.y)};
    else
        controls = {.y1 = ShiftedOffset(0, points.controls[0].y)};
    controls.flags.set_on(true);
    controls.flags.SetContext(context);
    return controls;
}

// Its height counts from the segment's other end; in a middle segment from the top line.
void LOGSHAPE::freeze_break(ShapeSide side) {
    if (breakHolds[side]) return;
    const SEGMENT_POINTS::End& edge = points.ends[side];
    const OVPU base = segment.type == kMiddleSegment ? edge.anchor.at.y : points.ends[1 - side].point.y;
    SSENDPTADJ& offset = break_adjustment(side);
    offset = {ShiftedOffset(0, edge.point.x - edge.anchor.at.x), ShiftedOffset(0, edge.point.y - base)};
    offset.flags.set_on(true);
    offset.flags.SetContext(context);
    breakHolds[side] = true;
}

void LOGSHAPE::FreezeSlurAdjustments() {
    if (!shape().IsSmartShapeSlur()) return;
    for (const ShapeSide side : kShapeSides) {
        if (!segment.has(side))
            freeze_break(side);
        else if (shape().is_on_entries() && !points.ends[side].adjusted)
            AdjustTermEntryOffset(side, points.ends[side].point);
    }
    control_adjustment() = GetSmartShapeControls();
}

void LOGSHAPE::NudgeSmartShape(EPOINT by) {
    const auto moved = [&](ShapeSide side) -> EPOINT {
        return {points.ends[side].point.x + by.x, points.ends[side].point.y + by.y};
    };
    const EPOINT places[] = {moved(kShapeStart), moved(kShapeEnd)};
    if (shape().IsEntryBasedSlur()) MeetNotes(places);
    for (const ShapeSide side : kShapeSides) {
        const EPOINT to = places[side];
        if (!segment.has(side)) {
            freeze_break(side);
            SSENDPTADJ& offset = break_adjustment(side);
            offset.x = ShiftedOffset(offset.x, by.x);
            if (segment.type == kMiddleSegment) offset.y = ShiftedOffset(offset.y, by.y);
        } else if (shape().is_on_measures()) {
            AdjustMeasAttachedTermPt(side, {to, aspect}, segment.system.system);
        } else if (shape().is_on_entries()) {
            AdjustTermEntryOffset(side, to);
        }
    }
}

void LOGSHAPE::NudgeBreakPoint(EPOINT by) {
    const ShapeSide side = tracked();
    freeze_break(side);
    SSENDPTADJ& offset = break_adjustment(side);
    offset.x = ShiftedOffset(offset.x, by.x);
    if (!shape().has(kHorizontalShape) || segment.type == kMiddleSegment) {
        offset.y = ShiftedOffset(offset.y, by.y);
        return;
    }
    // A level line rises as a whole, from the height of its left side.
    const auto own = ShapeSide(1 - side);
    int16_t& height = term(own).adjustment.y;
    if (shape().is_on_measures())
        height = ShiftedOffset(height, points.ends[kShapeStart].point.y - points.ends[own].point.y + by.y);
    offset.y = 0;
}

void LOGSHAPE::NudgeControls(EPOINT by, ControlMove how) {
    SSCTLPTADJ& controls = control_adjustment();
    controls = GetSmartShapeControls();
    const auto shift = [](int16_t& x, int16_t& y, OVPU along, OVPU across) {
        x = ShiftedOffset(x, along), y = ShiftedOffset(y, across);
    };
    if (trackPart == kOpeningBeforeEndPart || trackPart == kOpeningBehindStartPart)
        return shift(controls.x1, controls.y1, 0, by.y * 2);

    const ShapeChord chord(*this);
    const DPOINT step = trackPart == kPeakPart ? DPOINT{0, double(by.y)} : chord.turned(by);
    const bool single = trackPart == kFirstControlPart || trackPart == kSecondControlPart;
    const OVPU along = single || how.sideways ? control_step(chord.inset(step.x)) : OVPU(0);
    const OVPU across = control_step(step.y);
    if (trackPart != kSecondControlPart || how.mirrored)
        shift(controls.x1, controls.y1, trackPart == kSecondControlPart ? -along : along, across);
    if (trackPart != kFirstControlPart || how.mirrored)
        shift(controls.x2, controls.y2, trackPart == kFirstControlPart ? -along : along, across);
}
