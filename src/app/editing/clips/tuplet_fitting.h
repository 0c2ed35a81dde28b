#pragma once

#include <cstdint>
#include <span>

#include "engine/records/region.h"
#include "engine/score/time/time_range.h"

namespace clips {

struct Clip;

// Music that is to be pasted on a note within a tuplet can't begin there in its own time. Where it has room
// it becomes a part of the tuplet: its notes stay as they are written, and those before and behind keep their
// places.
// A lone note of a tuplet that is pasted elsewhere begins there.
void FitIntoTuplet(Clip& clip, std::span<const int16_t> staves, MEASPOINT start);

// Where a clip was pasted, without the rests that fill up its tuplets at both ends.
TMXREGION WithoutMargins(TMXREGION pasted, const Clip& clip);

}  // namespace clips
