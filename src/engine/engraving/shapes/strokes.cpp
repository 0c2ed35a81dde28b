#include "engine/engraving/shapes/strokes.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/paths/polycurves.h"
#include "engine/store/options/option_variables.h"

namespace engraving {
namespace {

DPOINT exact(EPOINT p) { return {double(p.x), double(p.y)}; }

void stroke(const std::vector<DPOINT>& points) {
    POLYCURVE curve;
    curve.AddMoveTo(points.front());
    for (size_t i = 1; i < points.size(); ++i) curve.AddLineTo(points[i]);
    GetGraphicsContext().EGC_PolyCurve(curve, false);
}

// With a bit of the line, so that the corner is as sharp as that of a solid one.
void stroke_hook(EPOINT at, OVPU length, DPOINT along) {
    if (length == 0) return;
    const DPOINT corner = exact(at);
    stroke({{corner.x, corner.y + length.value}, corner, {corner.x + along.x, corner.y + along.y}});
}

}  // namespace

void stroke_polyline(const std::vector<EPOINT>& points, OFIX width) {
    std::vector<DPOINT> exact_points(points.size());
    std::ranges::transform(points, exact_points.begin(), exact);
    GetGraphicsContext().CreateOrvenaPen(kPenWithDocument, width);
    stroke(exact_points);
}

void set_dashed_pen(double length) {
    const double dash = std::max(DefSmartDashOn.value, 0), gap = std::max(DefSmartDashOff.value, 0);
    double stretch = 1;
    if (gap > 0 && length > dash) {
        const double gaps = std::max(std::round((length - dash) / (dash + gap)), 1.0);
        stretch = length / (dash + gaps * (dash + gap));
    }
    GetGraphicsContext().CreateOrvenaPen(kPenWithDocument, DefSmartLineWidth, float(dash * stretch),
                                         float(gap * stretch));
}

void HookedLine::draw() const {
    const double dx = double(end.x - start.x), dy = double(end.y - start.y), length = std::hypot(dx, dy);
    if (!dashed || DefSmartDashOff <= 0 || length == 0) {
        std::vector<EPOINT> points{start, end};
        if (startHook != 0) points.insert(points.begin(), {start.x, start.y + startHook});
        if (endHook != 0) points.push_back({end.x, end.y + endHook});
        return stroke_polyline(points, DefSmartLineWidth);
    }
    set_dashed_pen(length);
    stroke({exact(start), exact(end)});
    GetGraphicsContext().CreateOrvenaPen(kPenWithDocument, DefSmartLineWidth);
    const double bit = EFLOAT(DefSmartLineWidth) / length;
    stroke_hook(start, startHook, {dx * bit, dy * bit});
    stroke_hook(end, endHook, {-dx * bit, -dy * bit});
}

}  // namespace engraving
