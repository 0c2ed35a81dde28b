#include "app/settings/choosers/asks.h"

// This edition withholds the shape editor: whoever asks for it keeps the shape that they had.
bool ShapeDesignerDialog(WindowRef, int16_t&, bool, SHAPE_TYPE) { return false; }
