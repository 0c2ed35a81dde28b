#pragma once

#include "app/shell/item_messages.h"
#include "app/tools/measures/measure_handles.h"

// Drags and nudges of the measure tool's selected handles. Each is one undoable step.

// Those of one kind, while the press is handled.
void DragMeasureHandles(MeasureHandle kind, EHPOINT start);
// All of them, by one dot.
void MS_DoNudge(int32_t arrow);

// Stores where the selected numbers were dragged to.
class MeasNumbDragHelper : public TmxDragHelper {
public:
    bool StartDrag(EHPOINT) override { return true; }
    bool EndDrag(EHPOINT start, EHPOINT end, bool moved) override;
};
