#pragma once

#include "app/shell/item_messages.h"
#include "app/shell/tool_messages.h"
#include "app/tools/shapes/shape_handles.h"

// Drags and nudges of smart shapes. Each stores once, at its end, as one step.

// Drags what a handle of the logged segment stands for.
void EditLogShape(const ShapeHandle& handle, const TM_MOUSECLICK_DATA& press);
void DragSelectedShapes(EHPOINT start);
// Drags out the end of a shape that isn't stored yet. One that isn't dragged reaches to the next note, or
// else comes to nothing, unless it is `complete` as it is. Whether it was stored.
bool EditNewShape(const LOGSHAPE& made, const TM_MOUSECLICK_DATA& press, bool complete);

// The selected part of the logged segment, or else all selected segments.
void NudgeSelectedShapes(int32_t arrow, bool shift, bool option);

// The selection tool moves the picture of the logged segment; this stores where it has come.
class SegmentDragHelper : public TmxDragHelper {
public:
    explicit SegmentDragHelper(const ShapeHandle& handle) : handle_(handle) {}
    bool StartDrag(EHPOINT) override { return handle_.load().has_value(); }
    bool EndDrag(EHPOINT start, EHPOINT end, bool moved) override;

private:
    const ShapeHandle handle_;
};
