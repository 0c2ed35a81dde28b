#pragma once

#include "app/shell/item_messages.h"

// Moving the expressions whose handles are selected. One that belongs to a measure moves on all its staves at
// once, unless each staff has a place of its own. Each is one undoable step.

// Needs an open edit.
void AlterExpressionSelection(EHPOINT dots);

// While the press on a handle is handled. `show_attachment` marks the notes and measures that they belong to.
void DragExpressions(EHPOINT start, bool show_attachment = false);
void NudgeExpressions(int32_t arrow);

// The selection tool moves the pictures, and this stores where they end.
class ExpressionDragHelper : public TmxDragHelper {
public:
    bool StartDrag(EHPOINT) override { return true; }
    bool EndDrag(EHPOINT start, EHPOINT end, bool moved) override;
};
