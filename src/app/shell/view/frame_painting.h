#pragma once

#include <cstdint>
#include <string_view>

#include "platform/geometry.h"

namespace platform {
class Canvas;
class Font;
}  // namespace platform

// What the parts around the music have in common.
namespace shell {

enum TextStyleNumber : int16_t { kMessageStyle = 129, kScrollerStyle = 130, kRulerStyle = 144 };

double width_of(const platform::Font& font, std::string_view text);
// From x on, in the middle between the top and the bottom of a box.
void paint_label(platform::Canvas& canvas, const platform::Font& font, std::string_view text, double x,
                 const platform::Rect& box, platform::Color color);
void fill_rounded(platform::Canvas& canvas, const platform::Rect& box, double radius, platform::Color color);

}  // namespace shell
