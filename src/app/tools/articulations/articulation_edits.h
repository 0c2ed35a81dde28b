#pragma once

#include <cstdint>

#include "app/dialogs/handle.h"
#include "engine/records/points.h"

// Asks for a definition. After Cancel it answers the given one.
int16_t SelectArticulation(WindowRef parent, int16_t number = 0);

// Each of the others is one undoable step, and answers whether it did anything.

// Asks for one, and gives it to the entry at this place of the view, or with `nearest` to one beside it. It
// is then the selected one.
bool NewArticulation(EHPOINT place, bool nearest);

// Of those whose handles are selected.
bool DeleteArticulations();
bool ClearArticulationPos();
