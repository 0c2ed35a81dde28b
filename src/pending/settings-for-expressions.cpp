#include "app/settings/choosers/asks.h"

// The designer of shapes shows nothing in this edition.
bool ShapeDesignerDialog(WindowRef, int16_t&, bool, SHAPE_TYPE) { return false; }
