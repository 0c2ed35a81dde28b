#pragma once

#include <cstdint>

// The last tap of a recording tells no tempo any more, so the person can correct the last change that was
// recorded. Nothing without one in the measure.
void OfferLastTempo(int16_t measure);
