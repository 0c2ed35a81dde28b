#include "app/tools/shape_editor/object_shaping.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "app/tools/shape_editor/new_objects.h"
#include "app/tools/shape_editor/path_handles.h"

namespace {

// Scales an object along one axis, so that what lay between two edges lies between two others.
void stretch(PATHDATA& place, PATHDATA& scale, OVPU low, OVPU high, OVPU new_low, OVPU new_high) {
    if (low == high || (low == new_low && high == new_high)) return;
    const double ratio = double(new_high - new_low) / double(high - low);
    const int32_t changed = rounded(scale.value() * ratio);
    scale = changed == 0 ? 1 : changed;  // it can be made larger again
    place = rounded(double(new_low) + (place.value() - double(low)) * ratio);
}

// Of a curve within its object: the steps to its start, and from there to its end.
struct CurveSteps {
    DPOINT start, chord;
};
CurveSteps steps_of_curve(const EGraphicsPath& path, int32_t object, int32_t curve) {
    CurveSteps steps;
    const auto add = [](DPOINT& to, const PATHDATA* step) {
        to.x += step[0].value();
        to.y += step[1].value();
    };
    for (int32_t i = object + 1; i < curve; ++i) {
        const uint16_t code = path.instructions[i].code;
        const int points = code == kPathMove || code == kPathLine ? 1 : IsPathCurve(code) ? 3 : 0;
        for (int n = 0; n < points; ++n) add(steps.start, path.GetPathData(i) + 2 * n);
    }
    for (int n = 0; n < 3; ++n) add(steps.chord, path.GetPathData(curve) + 2 * n);
    return steps;
}

}  // namespace

EPOINT SquareCorner(EPOINT point, EPOINT from) {
    const int32_t dx = (point.x - from.x).value, dy = (point.y - from.y).value;
    const int32_t side = std::min(std::abs(dx), std::abs(dy));
    return {from.x + OVPU(dx > 0 ? side : -side), from.y + OVPU(dy > 0 ? side : -side)};
}

void MoveFrameHandle(EGraphicsPath& path, int32_t object, int handle, EPOINT distance, bool square) {
    const ERECT before = FrameOfObject(path, object);
    const auto [right, up] = kFrameSides[handle];
    ERECT r = before;
    (right > 0 ? r.right : r.left) += right == 0 ? OVPU(0) : distance.x;
    (up > 0 ? r.top : r.bottom) += up == 0 ? OVPU(0) : distance.y;
    if (square && right != 0 && up != 0) {
        OVPU &x = right > 0 ? r.right : r.left, &y = up > 0 ? r.top : r.bottom;
        const EPOINT corner = SquareCorner({x, y}, {right > 0 ? r.left : r.right, up > 0 ? r.bottom : r.top});
        x = corner.x, y = corner.y;
    }
    PATHDATA* v = path.GetPathData(object);
    stretch(v[kPathStartX], v[kPathStartXScale], before.left, before.right, r.left, r.right);
    stretch(v[kPathStartY], v[kPathStartYScale], before.bottom, before.top, r.bottom, r.top);
}

void SizeNewObject(EGraphicsPath& path, int32_t object, EPOINT corner, bool square) {
    PATHDATA* v = path.GetPathData(object);
    const EPOINT origin{OVPU(v[kPathStartX].whole), OVPU(v[kPathStartY].whole)};
    if (square) corner = SquareCorner(corner, origin);
    v[kPathStartXScale] = scaled((corner.x - origin.x).value, kPathFullScale, kNewObjectSize.value);
    v[kPathStartYScale] = scaled((corner.y - origin.y).value, kPathFullScale, kNewObjectSize.value);
}

CurveEnds EndsOfCurve(const EGraphicsPath& path, int32_t object, int32_t curve) {
    const PATHDATA* v = path.GetPathData(object);
    const auto on_page = [v](DPOINT p) -> EPOINT {
        p.x *= v[kPathStartXScale].value() / kPathFullScale;
        p.y *= v[kPathStartYScale].value() / kPathFullScale;
        EROTATION(v[kPathStartRotation].whole).RotateShapePoint(p, kRotate);
        return {OVPU(v[kPathStartX].value() + p.x), OVPU(v[kPathStartY].value() + p.y)};
    };
    const auto [start, chord] = steps_of_curve(path, object, curve);
    return {on_page(start), on_page({start.x + chord.x, start.y + chord.y})};
}

void StretchCurve(EGraphicsPath& path, int32_t object, int32_t curve, const CurveEnds& ends) {
    const auto [start, chord] = steps_of_curve(path, object, curve);
    const double dx = double(ends.end.x - ends.start.x), dy = double(ends.end.y - ends.start.y);
    const double length = std::hypot(chord.x, chord.y);
    const double scale = length == 0 ? 1 : std::hypot(dx, dy) / length;
    const double turn = std::atan2(dy, dx) - std::atan2(chord.y, chord.x);
    const EROTATION rotation = turn == 0 ? EROTATION() : EROTATION(turn);

    DPOINT to_start{start.x * scale, start.y * scale};
    rotation.RotateShapePoint(to_start, kRotate);
    PATHDATA* v = path.GetPathData(object);
    v[kPathStartX] = rounded(double(ends.start.x) - to_start.x);
    v[kPathStartY] = rounded(double(ends.start.y) - to_start.y);
    v[kPathStartXScale] = v[kPathStartYScale] = rounded(scale * kPathFullScale);
    v[kPathStartRotation] = rotation.stored();
}
