#pragma once

#include <cstdint>

class TGRAF;

// A tie joins one pitch, or goes. In the middle of an edit one end may be changed before the other, so ties
// are only judged when the outermost edit ends. One that no note follows yet stays, and waits for it.

// For a frame that is being saved; `previous` is the last entry of the measure before.
void NoteTiesToSettle(const TGRAF& frame, int32_t previous, int16_t staff, int16_t measure, int16_t layer);
