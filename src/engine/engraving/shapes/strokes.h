#pragma once

#include <vector>

#include "engine/records/points.h"

// What the straight smart shapes are drawn of.
namespace engraving {

void stroke_polyline(const std::vector<EPOINT>& points, OFIX width);

// A line of the document's smart shapes, with upright hooks of these lengths (0: none, below 0: down).
struct HookedLine {
    EPOINT start, end;
    bool dashed = false;
    OVPU startHook{}, endHook{};

    void draw() const;
};

// The pen of dashed smart shapes. Its dashes are stretched a little, so that a line of this length begins and
// ends with a whole one.
void set_dashed_pen(double length);

}  // namespace engraving
