#pragma once

#include <cstdint>

#include "engine/records/units.h"

inline constexpr ODU kLongestNote = 16384;

// Whether one note can have this duration: a power of two, with `dots` also one with its dots. `part`
// receives the longest such duration that it holds.
bool legaldur(ODU duration, ODU* part, bool dots);
// The duration with one more dot.
ODU AddDurationDot(ODU duration);
int16_t CountDots(ODU duration);
// The same without its dots.
ODU StripDots(ODU duration);
