#pragma once

#include <cstdint>

// All that lies under the number of a measure, or names one, stays with its music when measures come and go,
// in the score and in all parts.

// Neutral measures come before one, with the signatures of their neighbour.
void InsertMeasuresAndShiftRecords(int16_t first, int16_t count);
// They go with all that they hold.
void RemoveMeasuresAndShiftRecords(int16_t first, int16_t count);
