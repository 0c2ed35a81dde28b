#include "app/tools/shape_editor/path_handles.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "app/tools/shape_editor/path_edits.h"
#include "app/tools/shape_editor/path_listener.h"
#include "app/tools/shape_editor/path_objects.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/reports/asks.h"

namespace {

// Handles for the points of the objects that are edited by them.
class PointHandles : public PathListener {
public:
    PointHandles(const EGraphicsPath& path, SELTABLE& table) : path_(path), table_(table) {}

    void begin(int32_t start, uint16_t) override {
        if (depth_++ == 0) object_ = start;
    }
    void end(int32_t) override { --depth_; }

    void point(int32_t, int32_t instruction, int point, DPOINT at, const PathPlace& place) override {
        const uint16_t mode = path_.instructions[object_].flags;
        const uint16_t code = path_.instructions[instruction].code;
        if (!IsSelected(path_, object_) || !(mode & (kPathCurveMode | kPathPointMode))) return;
        if (!IsPathCurve(code) && code != kPathMove && code != kPathLine) return;

        const EPOINT here{OVPU(at.x), OVPU(at.y)};
        const bool is_control = IsPathCurve(code) && point < kEndOfCurve;
        add(instruction, point, here, place, is_control && mode & kPathCurveMode);
        if (is_control) control_[point] = at;
        if (!IsPathCurve(code) || point != kEndOfCurve) return;
        const EPOINT middle{OVPU((control_[0].x + control_[1].x) / 2),
                            OVPU((control_[0].y + control_[1].y) / 2)};
        add(instruction, kMiddleOfCurve, middle, place, mode & kPathPointMode);
    }

private:
    void add(int32_t instruction, int point, EPOINT at, const PathPlace& place, bool hidden) {
        SELECTIONS& handle =
            table_.AddSelect({.cmper1 = uint16_t(instruction), .tag = kPointHandle, .inci = int16_t(point)});
        handle.SetEPoint(at.x, at.y);
        handle.selected = IsPointSelected(path_.instructions[instruction].flags, point);
        handle.shape = hidden ? kInvisibleHandle : kHollowHandle;
        handle.locked = hidden;
        handle.aux = SHAPEPOINTSTUFF{object_, at, place.x_scale, place.y_scale, place.turn.angle()};
    }

    const EGraphicsPath& path_;
    SELTABLE& table_;
    int depth_ = 0;
    int32_t object_ = 0;
    DPOINT control_[2];
};

// Just outside the object.
void add_frame(const EGraphicsPath& path, int32_t start, SELTABLE& table) {
    const ERECT r = FrameOfObject(path, start);
    const DUNIT w = (GetSelectionHandleWidth() / 2 - DUNIT(1)) * (r.left > r.right ? -1 : 1);
    const DUNIT h = (GetSelectionHandleHeight() / 2 - DUNIT(1)) * (r.bottom > r.top ? -1 : 1);
    const auto between = [](OVPU low, OVPU high, int side) {
        return side < 0 ? low : side > 0 ? high : OVPU((int64_t(low.value) + high.value) / 2);
    };
    int16_t number = 0;
    for (const auto [right, up] : kFrameSides) {
        SELECTIONS& handle =
            table.AddSelect({.cmper1 = uint16_t(start), .tag = kFrameHandle, .inci = number++});
        const EPOINT at{between(r.left, r.right, right), between(r.bottom, r.top, up)};
        handle.SetEPoint(at.x, at.y, w * right, h * -up);
        handle.shape = kSmallHandle;
        handle.aux = SHAPEPOINTSTUFF{.object = start, .at = at};
    }
}

// A step on the page as the object around the handle counts it.
DPOINT inside(const SHAPEPOINTSTUFF& stuff, EPOINT step) {
    DPOINT p{double(step.x), double(step.y)};
    stuff.rotation.RotateShapePoint(p, kRotateBack);
    if (stuff.x_scale != 0) p.x /= stuff.x_scale;
    if (stuff.y_scale != 0) p.y /= stuff.y_scale;
    return {double(rounded(p.x)), double(rounded(p.y))};
}

void move_point(EGraphicsPath& path, int32_t instruction, int point, DPOINT step) {
    if (path.instructions[instruction].count < 2 * point + 2) return;
    const PATHDATA* v = path.GetPathData(instruction) + 2 * point;
    path.SetShapePoint(instruction, point, v[0].value() + step.x, v[1].value() + step.y);
}

}  // namespace

const SHAPEPOINTSTUFF& PointStuffOf(const SELECTIONS& handle) {
    return *std::any_cast<SHAPEPOINTSTUFF>(&handle.aux);
}

ERECT FrameOfObject(const EGraphicsPath& path, int32_t object) {
    ERECT r = GetRectOVPU(path.Get_st_startGroupOrObject(object));
    const PATHDATA* v = path.GetPathData(object);
    if (v[kPathStartXScale].value() < 0) std::swap(r.left, r.right);
    if (v[kPathStartYScale].value() < 0) std::swap(r.top, r.bottom);
    return r;
}

void BuildShapeSelectionHandles(EGraphicsPath& path, SELTABLE& table) {
    table.clr_select();
    path.ProcessPath(path.origin.x, path.origin.y, false);
    PointHandles points(path, table);
    WalkPath(path, points);
    for (const PathObjectSpan& object : ObjectsOf(path)) {
        const uint16_t flags = path.instructions[object.start].flags;
        if (flags & kPathSelected && !(flags & (kPathCurveMode | kPathPointMode)))
            add_frame(path, object.start, table);
    }
    for (int32_t i = 0, n = path.CountShapeInstructions(); i < n; ++i) {
        if (path.instructions[i].code != kPathDistance) continue;
        const EPOINT at{-to_ovpu(OFIX(path.GetPathData(i)->whole)), OVPU(0)};
        SELECTIONS& handle = table.AddSelect({.cmper1 = uint16_t(i), .tag = kDistanceHandle});
        handle.SetEPoint(at.x, at.y);
        handle.aux = SHAPEPOINTSTUFF{.object = i, .at = at};
    }
}

AXIS AxisOf(EPOINT d) {
    constexpr int kFarEnough = 3;  // dots
    const int32_t x = std::abs(d.x.value), y = std::abs(d.y.value);
    if (GState::CurGState.OVPUtoHUNIT_Y(OVPU(std::max(x, y))) <= kFarEnough) return kAxisFree;
    if (y <= x / 2) return kAxisHorizontal;
    if (x <= y / 2) return kAxisVertical;
    return (d.x < 0) == (d.y < 0) ? kAxisDiagonal : kAxisAntiDiagonal;
}

EPOINT AlongAxis(AXIS axis, EPOINT d) {
    switch (axis) {
        case kAxisVertical:
            return {OVPU(0), d.y};
        case kAxisHorizontal:
            return {d.x, OVPU(0)};
        case kAxisDiagonal:
            return {(d.x + d.y) / 2, (d.x + d.y) / 2};
        case kAxisAntiDiagonal:
            return {(d.x - d.y) / 2, (d.y - d.x) / 2};
        default:
            return d;
    }
}

void MovePointHandle(EGraphicsPath& path, const SELECTIONS& handle, AXIS axis, EPOINT distance) {
    const int32_t instruction = handle.cmper1;
    const DPOINT step = inside(PointStuffOf(handle), AlongAxis(axis, distance));
    if (handle.tag == kDistanceHandle) {
        PATHDATA& v = *path.GetPathData(instruction);
        v = rounded(v.whole - step.x * OFIX(OVPU(1)).value);
    } else if (handle.inci == kMiddleOfCurve) {
        move_point(path, instruction, 0, {0, step.y});
        move_point(path, instruction, 1, {0, step.y});
    } else {
        move_point(path, instruction, handle.inci, step);
    }
}

void MoveSelections(EGraphicsPath& path, SELTABLE& table, EPOINT distance) {
    for (const SELECTIONS& handle : table.active()) {
        if (handle.tag == kFrameHandle && handle.inci == 0) {
            MovePathObject(path, handle.cmper1, distance);
        } else if (handle.tag != kFrameHandle && handle.selected) {
            MovePointHandle(path, handle, handle.tag == kDistanceHandle ? kAxisHorizontal : kAxisFree,
                            distance);
        }
    }
}
