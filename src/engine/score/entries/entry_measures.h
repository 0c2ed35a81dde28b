#pragma once

#include <cstdint>

// In which measure a stored entry stands. Mirrors that show it don't count.

bool IsEntryInFrame(int16_t staff, int16_t measure, int16_t layer, int32_t entry);
// The first one when it stands in none.
int16_t LayerOfEntry(int16_t staff, int16_t measure, int32_t entry);
// From a measure on, forwards (above 0) or backwards; with 0 only there. It becomes the one that was found.
bool IsEntryInFrameRange(int16_t staff, int16_t& measure, int16_t layer, int direction, int32_t entry);
