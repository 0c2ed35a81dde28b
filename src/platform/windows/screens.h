#pragma once

#include <vector>

#include "platform/geometry.h"

namespace platform {

struct Screen {
    Rect whole;
    Rect usable;  // without the desktop's bars
    double dots_per_inch = 96;
};

// The main one first. Never empty.
std::vector<Screen> screens();

// The screen that holds most of this rectangle; the main one when none does.
Screen screen_of(const Rect& rect);

// `inner` in its size, moved into `outer` with these parts of the free room on its left and above it.
Rect place_inside(const Rect& outer, const Rect& inner, double across = 0.5, double down = 0.5);

}  // namespace platform
