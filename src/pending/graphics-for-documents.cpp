#include "engine/graphics/asks.h"

// Nothing finds the uses of a shape yet. Nothing swaps shapes either before the dialog that lists them.
void renumber_shape_uses(int16_t, int16_t) {}
