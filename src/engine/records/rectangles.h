#pragma once

#include <limits>

#include "engine/records/units.h"

// Document rectangles have y upwards: top is the larger y. Device rectangles have it downwards and name
// the top first. What can be done with them stands in engine/graphics/rectangles.h and bounds.h.

struct ERECT {
    OVPU left, top, right, bottom;
    bool operator==(const ERECT&) const = default;
};

struct OFIXRECT {
    OFIX left, top, right, bottom;
    bool operator==(const OFIXRECT&) const = default;
};

struct EDRECT {
    double left = 0, top = 0, right = 0, bottom = 0;
    bool operator==(const EDRECT&) const = default;
};

// In OVPU. Always in order, whichever corners it was made from.
struct EFRECT {
    float left = 0, top = 0, right = 0, bottom = 0;

    constexpr EFRECT() = default;
    constexpr EFRECT(float x1, float y1, float x2, float y2)
        : left(x1 < x2 ? x1 : x2),
          top(y1 < y2 ? y2 : y1),
          right(x1 < x2 ? x2 : x1),
          bottom(y1 < y2 ? y1 : y2) {}
    bool operator==(const EFRECT&) const = default;
};

struct EHRECT {
    DUNIT top, left, bottom, right;
    bool operator==(const EHRECT&) const = default;
};

// What a drawn thing covers on its page. Starts empty: a union with any rectangle gives that rectangle.
struct EBOUNDRECT {
    OFIX left = OFIX::max(), top = OFIX::min(), right = OFIX::min(), bottom = OFIX::max();
    bool operator==(const EBOUNDRECT&) const = default;
};

// The same in OVPU, as it gathers during drawing.
struct eFloatBoundRect {
    static constexpr float kMost = std::numeric_limits<float>::max();
    float left = kMost, top = -kMost, right = -kMost, bottom = kMost;
    bool operator==(const eFloatBoundRect&) const = default;
};
