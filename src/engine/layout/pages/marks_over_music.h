#pragma once

#include <cstdint>

// By how many OVPU a bracket over these measures must stand higher than usual, so that it and its number
// clear the music of the staves that show it.
int16_t RaiseOfEnding(int16_t first, int16_t last, bool top_staff_only);

// Where the music of a staff reaches into the brackets or tempo marks that it shows, they move up.
void RaiseEndingsOver(int16_t staff);
void RaiseTempoMarksOver(int16_t staff);
