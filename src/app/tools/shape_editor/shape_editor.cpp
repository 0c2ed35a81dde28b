#include "app/tools/shape_editor/shape_editor.h"

#include "app/tools/nudges.h"
#include "app/tools/shape_editor/path_edits.h"
#include "app/tools/shape_editor/path_handles.h"
#include "app/tools/shape_editor/path_objects.h"
#include "engine/graphics/contexts/gstate.h"
#include "platform/event.h"

ShapeEditor::ShapeEditor(const EGraphicsPath& path) {
    state_.path = path;
    state_.path.origin = {};
    if (state_.path.CountShapeInstructions() == state_.path.instructions.count()) state_.path.Append_End();
}

void ShapeEditor::SetTool(ShapeTool tool) {
    if (!state_.starts_figure) end_figure();
    DeleteEmptyPathObjects(state_.path);
    SelectPathObject(state_.path, -1, 0, false, 0);
    state_.tool = tool_ = tool;
    state_.insertion = -1;
    Refresh();
}

void ShapeEditor::Refresh() { BuildShapeSelectionHandles(state_.path, handles_); }

void ShapeEditor::edit(const std::function<bool()>& change) {
    const SHPATHINFO before = state_;
    if (change()) {
        history_.Record(before, state_);
    } else {
        state_ = before;
    }
    Refresh();
}

// ---- clicks and drags

void ShapeEditor::Press(const Click& click) {
    pressed_at_ = at_ = click.at;
    pressed_ = GState::CurGState.EHPOINTtoEPOINT(click.at);
    const EPOINT shown = show(pressed_);
    before_press_ = state_;
    needs_size_ = false;
    if (tool_ == kShapeSelectTool) {
        select(click);
    } else {
        pressed_ = shown;
        SelectPathObject(state_.path, -1, 0, false, 0);
        if (!draw(click)) step_ = {}, state_ = before_press_;
    }
    Refresh();
}

void ShapeEditor::begin_drag(Step step) {
    step_ = std::move(step);
    before_drag_ = state_.path;
}

void ShapeEditor::Drag(EHPOINT at) {
    at_ = at;
    if (!step_) return;
    const EPOINT place = GState::CurGState.EHPOINTtoEPOINT(at);
    show(place);
    state_.path = before_drag_;
    step_(place);
    Refresh();
}

void ShapeEditor::Release() {
    if (needs_size_ && at_ == pressed_at_) state_ = before_press_;
    if (at_release_) at_release_();
    if (tool_ != kShapeSelectTool && tool_ != kShapeTextTool) SelectPathObject(state_.path, -1, 0, false, 0);
    step_ = {}, at_release_ = {}, is_band_ = false;
    history_.Record(before_press_, state_);
    Refresh();
}

// ---- keys

bool ShapeEditor::Key(int32_t key) {
    if (tool_ == kShapeTextTool) return type_key(key);
    if (tool_ != kShapeSelectTool) return false;
    if (key == platform::kBackspaceKey || key == platform::kDeleteKey) {
        edit([&] { return DeleteSelectedObjects(state_.path), true; });
        return true;
    }
    const KEYNUDGE nudge(key);
    if (!nudge.IsValidDelta()) return false;
    const EPOINT step = nudge.ToOVPU();
    show({shown_.x + step.x, shown_.y + step.y});
    edit([&] { return MoveSelections(state_.path, handles_, step), true; });
    return true;
}

// ---- undo

void ShapeEditor::go_to(const SHPATHINFO& state) {
    state_ = state;
    if (state_.tool != tool_) state_.insertion = -1, state_.starts_figure = true;
    Refresh();
}

void ShapeEditor::Undo() {
    if (CanUndo()) go_to(history_.Undo());
}

void ShapeEditor::Redo() {
    if (CanRedo()) go_to(history_.Redo());
}
