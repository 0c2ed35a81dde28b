#pragma once

#include <cstdint>

// Before a person deletes these measures: a repeat or an ending that loses its first or last ones begins or
// ends with those that stay of it. Measures that are cut take their repeat bars along.
void KeepRepeatsAround(int16_t first, int16_t last);
