#pragma once

#include <cstdint>

#include "engine/records/units.h"

namespace shell {

// A square for each staff in each measure from this one on, shaded where there is music, up to a width.
void draw_layer_map(uint16_t list, int16_t first_measure, OVPU width);

}  // namespace shell
