#pragma once

#include <cstdint>

#include "engine/records/units.h"

// What this room asks of those above it.

// Where a beat, counted from 0, begins within a measure. The score defines it.
ODU measure_beat_start(int16_t measure, int16_t beat);
