#pragma once

#include <cstdint>

#include "engine/records/points.h"

// A move in both units. However far the view is zoomed in, one that is asked for is at least one OFIX.
struct EDELTA {
    OFIXPOINT fine = {};          // upwards, at the current scaling
    int32_t right = 0, down = 0;  // what that comes to, in 1/64 dots

    // From 1/64 dots. Answers whether anything moves.
    bool ComputeEDeltas(int32_t dots_right, int32_t dots_down);
    bool IsValidDelta() const { return right != 0 || down != 0; }
    // For records that hold whole OVPU: at least one.
    EPOINT ToOVPU() const;
};

// What an arrow key moves by: gPixelNudgeAmount. Other keys move nothing.
struct KEYNUDGE : EDELTA {
    explicit KEYNUDGE(int32_t virtual_key);
    static bool IsNudgeKey(int32_t virtual_key);
};

// Whole dots as whole OVPU, at least one, upwards. Answers the dots that this comes to.
DUNIT SetHardwareNudgeX(DUNIT right, OVPU& x);
DUNIT SetHardwareNudgeY(DUNIT down, OVPU& y);

// One dot in the direction of an arrow key.
EHPOINT DotOfArrow(int32_t virtual_key);
// Dots both ways as OVPU, at the scale of a staff in hundredths of a percent.
EPOINT DotsInStaff(EHPOINT dots, int32_t scale);
