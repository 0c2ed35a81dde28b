#include "app/settings/choosers/asks.h"

// The designers of expressions and shapes aren't built yet: nothing is made or changed.
bool CreateEditTextExpressionCallback(WindowRef, int16_t*, CreateEditExprData&, bool) { return false; }
bool CreateEditShapeExpressionCallback(WindowRef, int16_t*, SHAPE_TYPE, const SHAPE_USERDATA&) {
    return false;
}
bool ShapeDesignerDialog(WindowRef, int16_t&, bool, SHAPE_TYPE) { return false; }
