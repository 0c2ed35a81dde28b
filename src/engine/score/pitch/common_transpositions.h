#pragma once

#include <cstdint>

#include "engine/score/pitch/transposition.h"

// The transposition's place among those of common instruments: 0 is none, 12 any other.
int16_t GetInstTransOffset(STAFF_TRANSPOSITION transposition);
