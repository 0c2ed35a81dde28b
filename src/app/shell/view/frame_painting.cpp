#include "app/shell/view/frame_painting.h"

#include <cmath>

#include "engine/utility/texts/unicode.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/fonts.h"
#include "platform/drawing/path.h"

namespace shell {

double width_of(const platform::Font& font, std::string_view text) { return font.width(to_utf16(text)); }

void paint_label(platform::Canvas& canvas, const platform::Font& font, std::string_view text, double x,
                 const platform::Rect& box, platform::Color color) {
    const double baseline = std::round((box.top + box.bottom + font.ascent() - font.descent()) / 2);
    canvas.text(font, to_utf16(text), {x, baseline}, color);
}

void fill_rounded(platform::Canvas& canvas, const platform::Rect& box, double radius, platform::Color color) {
    const double k = radius * 0.448;  // from a corner to the control points of its quarter circle
    const auto [left, top, right, bottom] = box;
    platform::Path outline;
    outline.move_to(left + radius, top)
        .line_to(right - radius, top)
        .cubic_to(right - k, top, right, top + k, right, top + radius)
        .line_to(right, bottom - radius)
        .cubic_to(right, bottom - k, right - k, bottom, right - radius, bottom)
        .line_to(left + radius, bottom)
        .cubic_to(left + k, bottom, left, bottom - k, left, bottom - radius)
        .line_to(left, top + radius)
        .cubic_to(left, top + k, left + k, top, left + radius, top)
        .close();
    canvas.fill(outline, color);
}

}  // namespace shell
