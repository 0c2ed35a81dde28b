#pragma once

#include "engine/records/units.h"

struct ArticAssign;
struct TENTRY;

// The first place of a new articulation. `x` and `y`, where it was put, count as far as its definition
// doesn't place it by itself; the adjustments always do.
void MMInitArticPosition(const TENTRY& entry, ArticAssign& assignment, OVPU x, OVPU y, OVPU x_adjust = 0,
                         OVPU y_adjust = 0);
