// The arrow of the shape editor: it selects objects and points, and drags them.

#include <algorithm>
#include <cstdlib>

#include "app/tools/shape_editor/object_shaping.h"
#include "app/tools/shape_editor/path_edits.h"
#include "app/tools/shape_editor/path_handles.h"
#include "app/tools/shape_editor/path_objects.h"
#include "app/tools/shape_editor/shape_editor.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/gstate.h"

namespace {

EPOINT operator-(EPOINT a, EPOINT b) { return {a.x - b.x, a.y - b.y}; }

// Along the axis that the mouse has moved on most.
EPOINT straight(EPOINT d) {
    const bool level = std::abs(d.x.value) >= std::abs(d.y.value);
    return AlongAxis(level ? kAxisHorizontal : kAxisVertical, d);
}

}  // namespace

void ShapeEditor::select(const Click& click) {
    if (const SELECTIONS* handle = handles_.pt_select(click.at, true)) return press_handle(*handle, click);
    const int32_t object = object_at_press();
    if (object >= 0) return press_object(object, click);

    if (!click.shift) SelectPathObject(state_.path, -1, 0, false, 0);
    is_band_ = true;
    at_release_ = [this] {
        const ERECT r = GState::CurGState.EHRECTtoERECT(*band());
        for (const PathObjectSpan& object : ObjectsOf(state_.path)) {
            const EBOUNDRECT bounds = state_.path.Get_st_startGroupOrObject(object.start);
            const ERECT box = GetRectOVPU(bounds);
            if (!IsEmpty(bounds) && box.left >= r.left && box.right <= r.right && box.top <= r.top &&
                box.bottom >= r.bottom)
                SelectPathObject(state_.path, object.start, 0, true, kPathFrameMode);
        }
    };
}

std::optional<EHRECT> ShapeEditor::band() const {
    if (!is_band_) return {};
    return EHRECT{std::min(pressed_at_.v, at_.v), std::min(pressed_at_.h, at_.h),
                  std::max(pressed_at_.v, at_.v), std::max(pressed_at_.h, at_.h)};
}

int32_t ShapeEditor::object_at_press() const {
    const int32_t selected = TestSelectedObjects(state_.path, pressed_);
    if (selected >= 0) return selected;
    const OVPU tolerance = std::max(GState::CurGState.HUNITtoOVPU_X(2), OVPU(1));
    return state_.path.GetGroupOrObject(state_.path.HitTestPath(pressed_, tolerance));
}

void ShapeEditor::press_object(int32_t object, const Click& click) {
    EGraphicsPath& path = state_.path;
    const bool was_selected = IsSelected(path, object);
    if (click.again && was_selected) {
        const uint16_t next = GetNextEditMode(path, object);
        if (!click.shift) SelectPathObject(path, -1, 0, false, 0);
        SelectPathObject(path, object, 0, true, next);
        return;
    }
    if (!was_selected) {
        if (!click.shift) SelectPathObject(path, -1, 0, false, 0);
        SelectPathObject(path, object, 0, true, kPathFrameMode);
    }
    if (click.option) {
        DuplicateSelectedObjects(path);
    } else if (click.shift && was_selected) {
        at_release_ = [this, object] { SelectPathObject(state_.path, object, 0, false, 0); };
    }
    begin_drag([this, shift = click.shift](EPOINT place) {
        const EPOINT distance = place - pressed_;
        MoveSelectedObjects(state_.path, shift ? straight(distance) : distance);
    });
}

void ShapeEditor::press_handle(const SELECTIONS& pressed, const Click& click) {
    EGraphicsPath& path = state_.path;
    const SELECTIONS handle = pressed;
    const int32_t object = PointStuffOf(handle).object, instruction = handle.cmper1;
    const uint16_t mode = path.instructions[object].flags & kPathModes;
    if (handle.tag == kDistanceHandle)
        return begin_drag([=, this](EPOINT place) {
            MovePointHandle(state_.path, handle, kAxisHorizontal, place - pressed_);
        });
    if (click.again) {
        const uint16_t next = GetNextEditMode(path, object);
        if (next != mode) SelectPathObject(path, instruction, handle.inci, true, next);
        return;
    }
    show(handle.position);
    if (handle.tag == kFrameHandle)
        return begin_drag([=, this, square = click.shift](EPOINT place) {
            MoveFrameHandle(state_.path, object, handle.inci, place - pressed_, square);
        });

    const PathObjectKind kind = GetObjectType(path, object);
    const bool is_start = path.instructions[instruction].code == kPathMove;
    if (mode == kPathCurveMode && (kind == PathObjectKind::curve || kind == PathObjectKind::slur) &&
        (is_start || handle.inci == kEndOfCurve)) {
        SelectPathObject(path, -1, 0, false, 0);
        SelectPathObject(path, instruction, handle.inci, true, mode);
        int32_t curve = instruction;
        while (!IsPathCurve(path.instructions[curve].code)) ++curve;
        return drag_curve(object, curve, is_start, click.shift);
    }

    if (!click.shift && !handle.selected) SelectPathObject(path, -1, 0, false, 0);
    SelectPathObject(path, instruction, handle.inci, true, mode);
    if (click.shift && handle.selected)
        at_release_ = [=, this] { SelectPathObject(state_.path, instruction, handle.inci, false, mode); };
    Refresh();
    std::vector<SELECTIONS> moved;
    std::ranges::copy(handles_.selected(), std::back_inserter(moved));
    begin_drag([=, this, axis = kAxisFree, shift = click.shift](EPOINT place) mutable {
        const EPOINT distance = place - pressed_;
        if (shift && axis == kAxisFree) axis = AxisOf(distance);
        for (const SELECTIONS& one : moved) MovePointHandle(state_.path, one, axis, distance);
    });
}

void ShapeEditor::drag_curve(int32_t object, int32_t curve, bool start, bool shift) {
    begin_drag([=, this, ends = EndsOfCurve(state_.path, object, curve)](EPOINT place) mutable {
        EPOINT &moved = start ? ends.start : ends.end, other = start ? ends.end : ends.start;
        moved = shift ? SquareCorner(place, other) : place;
        StretchCurve(state_.path, object, curve, ends);
    });
}
