#include "engine/score/asks.h"

// Pages can't be laid out yet.
void recalc(uint16_t, int16_t, bool, int, bool) {}
