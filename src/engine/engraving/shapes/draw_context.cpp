#include "engine/engraving/shapes/draw_context.h"

#include "engine/reports/find_cells.h"

SSDRAWCONTEXT::SSDRAWCONTEXT(const ShapeSegment& segment)
    : direction(GetShapeKind(segment.shape.preset()).direction), segment_(segment), shape_(segment.shape) {}

bool SSDRAWCONTEXT::resolve() {
    if (segment_.type == kNoSegment || !GetStaffAspect(segment_.system.system, segment_.staff(), aspect))
        return false;
    if (shape_.is_on_measures() ? is_under_long_rest() : !look_at_music()) return false;
    for (const ShapeSide side : kShapeSides)
        if (segment_.has(side) && !place_end(side)) return false;
    for (const ShapeSide side : kShapeSides)
        if (!segment_.has(side) && !place_break(side)) return false;
    place_controls();
    return true;
}

std::vector<EPOINT> SSDRAWCONTEXT::handles() const {
    return {midpoint(start(), level_end()), level_end(), start()};
}

EPOINT SSDRAWCONTEXT::level_end() const {
    return {end().x, (shape_.has(kHorizontalShape) ? start() : end()).y};
}

// ---- ends

bool SSDRAWCONTEXT::place_end(ShapeSide side) {
    return shape_.is_on_measures() ? place_on_measure(side) : place_on_entry(side);
}

// Whether one rest stands for all its measures. What is drawn on the rest itself is in the first one alone.
bool SSDRAWCONTEXT::is_under_long_rest() const {
    const auto cell_of = [this](ShapeSide side) {
        const SSENDPT& end = segment_.term(side).point;
        return FindCoveringIMT(segment_.system.system, end.staff, end.measure, nullptr);
    };
    if (!segment_.has(kShapeStart) || !segment_.has(kShapeEnd)) return false;
    const IMTREPORT* rest = GetIMTReport(cell_of(kShapeStart));
    return rest && rest->cell.measure < segment_.term(kShapeEnd).point.measure &&
           rest == GetIMTReport(cell_of(kShapeEnd));
}

bool SSDRAWCONTEXT::place_on_measure(ShapeSide side) {
    const SSTERMSEG& term = segment_.term(side);
    IMTRACKER cell;
    if (FindCoveringIMT(segment_.system.system, term.point.staff, term.point.measure, &cell) < 0)
        return false;
    // In the middle of a long rest there are no times.
    const OVPU x = cell.measure == term.point.measure ? cell.IMTOduToOvpu(ODU(term.point.position), false)
                   : side == kShapeStart              ? OVPU(0)
                                                      : cell.width;
    const EPOINT anchor{cell.x + x, cell.topLine};
    const OVPU aside(term.adjustment.flags.is_on() ? term.adjustment.x : 0);
    points.ends[side] = {{anchor.x + aside, anchor.y + OVPU(term.adjustment.y)}, {anchor, true}};
    // The other end may hang on a staff of another size.
    if (cell.staffScale != aspect.vertical && aspect.vertical)
        for (OVPU* y : {&points.ends[side].point.y, &points.ends[side].anchor.at.y})
            *y = scaled(*y, cell.staffScale, aspect.vertical);
    return true;
}

bool SSDRAWCONTEXT::find_entries() {
    return entries_[kShapeStart].find(segment_.entry(kShapeStart)) &&
           entries_[kShapeEnd].find(segment_.entry(kShapeEnd));
}

bool SSDRAWCONTEXT::place_on_entry(ShapeSide side) {
    std::optional<EPOINT> anchor = entries_[side].onPage ? anchor_on_entry(side) : std::nullopt;
    if (!anchor || !aspect.horizontal || !aspect.vertical) return false;
    anchor->y = scaled(anchor->y, entries_[side].cell.staffScale, aspect.vertical);
    const std::optional<ETOFFSET> by_hand = offset_by_hand(side);
    const ETOFFSET offset = by_hand.value_or(connection(side).offset);
    // Offsets shrink with the staff in both directions.
    const OVPU aside = scaled(OVPU(offset.x), aspect.vertical, aspect.horizontal);
    points.ends[side] = {{anchor->x + aside, anchor->y + OVPU(offset.y)}, {*anchor}, by_hand.has_value()};
    return true;
}

std::optional<EPOINT> SSDRAWCONTEXT::anchor_on_entry(ShapeSide side) const {
    return entries_[side].BuildEntryConnection(connection(side).connection, segment_.entry(side).note);
}

// ---- the edges of systems

bool SSDRAWCONTEXT::place_break(ShapeSide side) {
    const SSYSDISPINFO& system = segment_.system;
    const bool left = side == kShapeStart;
    IMTRACKER cell;
    if (FindCoveringIMT(system.system, segment_.staff(), left ? system.firstMeasure : system.lastMeasure,
                        &cell) < 0)
        return false;
    EPOINT point;
    point.x = !left ? cell.x + cell.width : shape_.has(kContinuesAtMeasureEdge) ? cell.x : system.left;
    point.y = segment_.type == kMiddleSegment ? cell.topLine : (left ? end() : start()).y;
    points.ends[side].anchor = {point, true};

    const SSENDPTADJ& by_hand = segment_.break_adjustment(side);
    if (SmartShapeValidContext(by_hand.flags))
        point = {point.x + OVPU(by_hand.x), point.y + OVPU(by_hand.y)};
    else if (!place_at_break(side, cell, point))
        return false;
    points.ends[side].point = point;
    return true;
}

bool SSDRAWCONTEXT::place_at_break(ShapeSide side, const IMTRACKER& cell, EPOINT& point) const {
    if (shape_.flags & kBreakHeightMask)
        point.y = cell.topLine + CalcYBreak(side);
    else if (segment_.type == kMiddleSegment)
        point.y += OVPU(shape_.start.adjustment.y);
    return true;
}

// How high over its top line that end of the shape lies, wherever it is.
OVPU SSDRAWCONTEXT::CalcYBreak(ShapeSide side) const {
    if ((shape_.flags & kBreakHeightMask) != kBreakHeightSloped) return 0;
    if (!shape_.is_on_entries()) return OVPU(segment_.term(side).adjustment.y);
    const std::optional<EPOINT> anchor = anchor_on_entry(side);
    if (!anchor) return 0;
    return anchor->y + OVPU(offset_by_hand(side).value_or(connection(side).offset).y) -
           entries_[side].cell.topLine;
}

// ---- what was done by hand

SS_CONTEXT SSDRAWCONTEXT::SmartShapeAdjContext(ShapeSide side) const {
    return {direction, connection(side).connection};
}

std::optional<ETOFFSET> SSDRAWCONTEXT::offset_by_hand(ShapeSide side) const {
    const SSENDPTADJ& adjustment = segment_.term(side).adjustment;
    if (!adjustment.flags.is_on()) return {};
    SS_CONTEXT made = adjustment.flags.GetContext();
    const auto applies = [&] {
        return made.connection == connection(side).connection && suits(made.direction);
    };
    if (applies()) return ETOFFSET{adjustment.x, adjustment.y};
    if (made.InvertEntryConnectContext() && applies()) return ETOFFSET{adjustment.x, int16_t(-adjustment.y)};
    return {};
}

std::optional<SSCTLPTADJ> SSDRAWCONTEXT::controls_by_hand() const {
    SSCTLPTADJ controls = segment_.control_adjustment();
    if (!controls.flags.is_on()) return {};
    if (!suits(controls.flags.GetContext().direction))
        controls.y1 = int16_t(-controls.y1), controls.y2 = int16_t(-controls.y2);
    return controls;
}
