#pragma once

#include <cstdint>

#include "engine/records/points.h"

class LTGRAF;

struct FrameHit {
    int16_t entry = -1;  // its index in the frame; -1: none
    bool exact = false;  // else it is the next entry of the first voice to the right
};

// The entry at a place in the window, of a frame that is prepared for drawing, with the scale and the music's
// left edge of its cell. With `use_reports` an entry that the current page shows there comes first.
FrameHit HitTestTGF(const LTGRAF& frame, EHPOINT place, bool use_reports);
