// The tools of the shape editor that draw new objects.

#include "app/tools/shape_editor/object_shaping.h"
#include "app/tools/shape_editor/path_handles.h"
#include "app/tools/shape_editor/shape_editor.h"
#include "engine/engraving/signs/brackets.h"

bool ShapeEditor::draw(const Click& click) {
    switch (tool_) {
        case kShapeTextTool:
            return press_text();
        case kShapeRectangleTool:
        case kShapeEllipseTool:
        case kShapeGraphicTool:
            return press_box(click);
        case kShapeCurveTool:
        case kShapeSlurTool:
            return press_curve(click);
        case kShapeLineTool:
        case kShapePolylineTool:
        case kShapePolygonTool:
            return press_line(click);
        case kShapeBracketTool: {
            const int32_t at = place_after_object(), before = state_.path.instructions.count();
            AddBracketToPath(state_.path, at, SD_CurBracket, pressed_.y, pressed_.y - kNewObjectSize,
                             pressed_.x);
            state_.insertion = at;
            return state_.path.instructions.count() > before && state_.path.GetEndGroupOrObject(at) >= 0;
        }
        default:
            return true;
    }
}

int32_t ShapeEditor::place_after_object() const {
    const int32_t object = state_.path.GetGroupOrObject(state_.insertion);
    const int32_t end = state_.path.GetEndGroupOrObject(object);
    return end < 0 ? state_.path.CountShapeInstructions() : end + 1;
}

int32_t ShapeEditor::add_object(int32_t at, PathCode code, std::initializer_list<PATHDATA> values) {
    const int32_t end = NewPathObject(state_.path, tool_, at, pressed_);
    return state_.insertion = end < 0 ? -1 : InsertPathValues(state_.path, end, code, values);
}

bool ShapeEditor::press_box(const Click& click) {
    int32_t number = 0;
    EPOINT size;
    const bool is_graphic = tool_ == kShapeGraphicTool;
    if (is_graphic && !(choose_graphic && choose_graphic(click.at, number, size))) return false;

    const int32_t object = place_after_object(), side = kNewObjectSize.value;
    if (is_graphic) {
        if (add_object(object, kPathGraphic, {side, side, number}) < 0) return false;
        SizeNewObject(state_.path, object, {pressed_.x + size.x, pressed_.y + size.y}, false);
        return true;
    }
    const PathCode code = tool_ == kShapeEllipseTool ? kPathEllipse : kPathRectangle;
    if (add_object(object, code, {side, side}) < 0) return false;
    SizeNewObject(state_.path, object, pressed_, false);
    needs_size_ = true;
    begin_drag(
        [=, this, square = click.shift](EPOINT place) { SizeNewObject(state_.path, object, place, square); });
    return true;
}

// An arch, a quarter as high as it is long.
bool ShapeEditor::press_curve(const Click& click) {
    const int32_t object = place_after_object(), quarter = kNewObjectSize.value / 4;
    const PathCode code = tool_ == kShapeCurveTool ? kPathCurve : kPathSlur;
    const int32_t curve = add_object(object, code, {quarter, quarter, 2 * quarter, 0, quarter, -quarter});
    if (curve < 0) return false;
    StretchCurve(state_.path, object, curve, {pressed_, pressed_});
    needs_size_ = true;
    drag_curve(object, curve, false, click.shift);
    return true;
}

// Polylines and polygons get a corner with each click, and end with a double-click.
bool ShapeEditor::press_line(const Click& click) {
    const bool is_line = tool_ == kShapeLineTool;
    if (!is_line && click.again) return end_figure(), true;
    int32_t line;
    if (is_line || state_.starts_figure) {
        line = add_object(place_after_object(), kPathLine, {0, 0});
        state_.last = pressed_;
    } else {
        line = state_.insertion =
            InsertPathValues(state_.path, state_.insertion + 1, kPathLine,
                             {(pressed_.x - state_.last.x).value, (pressed_.y - state_.last.y).value});
    }
    if (line < 0) return false;
    state_.starts_figure = needs_size_ = is_line;
    const EPOINT from = state_.last;
    state_.last = pressed_;
    begin_drag([=, this, axis = kAxisFree, shift = click.shift](EPOINT place) mutable {
        const EPOINT distance{place.x - pressed_.x, place.y - pressed_.y};
        if (shift && axis == kAxisFree) axis = AxisOf(distance);
        const EPOINT along = AlongAxis(axis, distance);
        state_.last = {pressed_.x + along.x, pressed_.y + along.y};
        state_.path.SetShapePoint(line, 0, state_.last.x - from.x, state_.last.y - from.y);
    });
    return true;
}

void ShapeEditor::end_figure() {
    EGraphicsPath& path = state_.path;
    state_.starts_figure = true;
    const int32_t object = path.GetGroupOrObject(state_.insertion);
    const int32_t end = path.GetEndGroupOrObject(object);
    if (end < 0) return;
    bool has_size = false;
    for (int32_t i = object; i < end; ++i) {
        const PATHDATA* v = path.GetPathData(i);
        if (path.instructions[i].code == kPathLine && (v[0].value() != 0 || v[1].value() != 0))
            has_size = true;
    }
    if (!has_size) {
        for (int32_t i = end; i >= object; --i) path.DeletePathInst(i);
        state_.insertion = -1;
    } else if (tool_ == kShapePolygonTool) {
        state_.insertion = InsertPathValues(path, end, kPathCloseFigure, {});
        if (SD_DefGray >= 0 && state_.insertion >= 0) path.instructions[end + 1].code = EndOfFilledObject();
    }
}
