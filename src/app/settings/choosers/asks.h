#pragma once

#include "app/settings/choosers/selection_dialog.h"

// ---- app/tools: the designers. All answer whether something was made or changed; number 0 asks for a new
// one.

bool CreateEditTextExpressionCallback(WindowRef parent, int16_t* number, CreateEditExprData& data,
                                      bool create);
bool CreateEditShapeExpressionCallback(WindowRef parent, int16_t* number, SHAPE_TYPE type,
                                       const SHAPE_USERDATA& data);
bool ShapeDesignerDialog(WindowRef parent, int16_t& shape, bool is_new, SHAPE_TYPE type);

// Whether a person wants new expressions to hang on notes.
bool IsExprNoteAttached();
