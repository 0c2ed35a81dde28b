#pragma once

#include <cstdint>

// Gives the tap-tempo staff a note on each beat of these measures, in either order; the staff is made when it
// is missing. Without `rewrite`, measures in which it has a cell stay as they are.
void CreateDefaultTapTempoStaffNotes(int16_t first, int16_t last, bool rewrite);
