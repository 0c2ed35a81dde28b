#pragma once

#include <cstdint>

// All that lies under the number of a measure, or names one, stays with its music when measures come and go,
// in the score and in all parts.

// The measures themselves were inserted.
void ShiftRecordsForInsert(int16_t first, int16_t count);
// Deletes the measures too, with all that they hold.
void RemoveMeasuresAndShiftRecords(int16_t first, int16_t count);
