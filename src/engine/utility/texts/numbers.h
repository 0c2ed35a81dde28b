#pragma once

#include <cstdint>

#include "engine/records/units.h"

// A random number, any of the 65,536 equally likely.
int16_t erandom();
// A random number from one bound to the other, both included, in either order.
int16_t erandom(int16_t one_end, int16_t other_end);

// The largest number whose square isn't above n.
uint16_t eisqrt(uint32_t n);

// The height at x of the line through (x0, y0) that climbs `rise` over `run`, to the nearest whole unit,
// halves away from zero; y0 for a run of 0. Without a unit, with one, and with heights finer than the slope.
int32_t slopevert(int32_t run, int32_t rise, int32_t x0, int32_t y0, int32_t x);
float slopevertEFLOAT(int32_t run, int32_t rise, float x0, float y0, float x);
template <class Tag>
Unit<Tag> slopevert(Unit<Tag> run, Unit<Tag> rise, Unit<Tag> x0, Unit<Tag> y0, Unit<Tag> x) {
    return Unit<Tag>(slopevert(run.value, rise.value, x0.value, y0.value, x.value));
}
inline OFIX slopevertOFIX(OVPU run, OVPU rise, OFIX x0, OFIX y0, OFIX x) {
    return OFIX(slopevert(run.value, rise.value, x0.value, y0.value, x.value));
}

// Finds the next "3-7" or "12" in a text, whatever stands before it, and answers where it ended. A single
// number is first and last; without any number both are 0.
const char* GetRangeFromString(const char* text, int16_t& first, int16_t& last);
