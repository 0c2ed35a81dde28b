#pragma once

#include "app/dialogs/handle.h"

struct EXECSHAPE;

// Edits the executable shape of this number. After OK the record is changed, which the caller stores, and its
// samples are stored already.
bool ExecutableShapeDesignerDialog(WindowRef parent, int16_t number, EXECSHAPE& shape);
