#pragma once

#include <cstdint>

// ---- engine/engraving

// Writes the hyphens and word extensions of a staff's lyrics anew, from this measure on.
void UpdateLyricHyphens(int16_t staff, int16_t measure);
// Deletes the slurs and other lines that hang on an entry, from their other ends too.
void DeleteSmartShapesOfEntry(int32_t entry);
