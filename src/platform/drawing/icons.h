#pragma once

#include <string_view>

#include "platform/geometry.h"

namespace platform {

class Canvas;

// Draws an SVG picture into a box, sharp at any scale. What it draws in "currentColor" gets this colour.
void draw_icon(Canvas& canvas, std::string_view svg, const Rect& box, Color color);

}  // namespace platform
