#pragma once

#include <cstdint>
#include <span>

#include "engine/score/time/time_range.h"

namespace clips {

struct Clip;

// Music that is to be pasted on a note within a tuplet becomes a part of that, where it has room there: its
// notes stay as they are written, and those before and behind keep their places.
void FitIntoTuplet(Clip& clip, std::span<const int16_t> staves, MEASPOINT start);

}  // namespace clips
