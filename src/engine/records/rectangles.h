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

struct EHRECT {
    DUNIT top, left, bottom, right;
    bool operator==(const EHRECT&) const = default;
};

// What a drawn thing covers on its page. Starts empty: a union with any rectangle gives that rectangle.
struct EBOUNDRECT {
    OFIX left = OFIX::max(), top = OFIX::min(), right = OFIX::min(), bottom = OFIX::max();
    bool operator==(const EBOUNDRECT&) const = default;
};

// In OVPU, between the whole units. Always in order, whichever corners it was made from.
struct EFRECT {
    float left = 0, top = 0, right = 0, bottom = 0;

    constexpr EFRECT() = default;
    constexpr EFRECT(EFLOAT x1, EFLOAT y1, EFLOAT x2, EFLOAT y2)
        : left(x1 < x2 ? x1 : x2),
          top(y1 < y2 ? y2 : y1),
          right(x1 < x2 ? x2 : x1),
          bottom(y1 < y2 ? y1 : y2) {}
    constexpr EFRECT(const ERECT& r) : EFRECT(r.left, r.top, r.right, r.bottom) {}
    constexpr EFRECT(const EBOUNDRECT& r) : EFRECT(r.left, r.top, r.right, r.bottom) {}
    bool operator==(const EFRECT&) const = default;
};

// An EBOUNDRECT in OVPU, as it gathers during drawing.
struct eFloatBoundRect {
    static constexpr float kMost = std::numeric_limits<float>::max();
    float left = kMost, top = -kMost, right = -kMost, bottom = kMost;
    bool operator==(const eFloatBoundRect&) const = default;
};
