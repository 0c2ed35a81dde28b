#pragma once

#include <cstdint>
#include <string>

namespace support {

// The smart shapes of a score text (see score_text.h) that start in a layer of a staff:
// "slur 1.1-2.3, crescendo 1.1-3.5@-140". Throws what it can't read.
void add_shapes(int16_t staff, int16_t layer, const std::string& shapes);
std::string shapes_text(int16_t staff, int16_t layer);

}  // namespace support
