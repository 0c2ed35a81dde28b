#include "engine/score/asks.h"

// Nothing makes the hyphens of lyrics yet.
void UpdateLyricHyphens(int16_t, int16_t) {}
