#include "app/shell/view/ruler.h"

#include <cmath>
#include <string>
#include <utility>

#include "app/dialogs/items/user_units.h"
#include "app/shell/view/frame_painting.h"
#include "app/shell/view/ruler_scale.h"
#include "engine/utility/texts/unicode.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/fonts.h"
#include "platform/windows/look.h"
#include "platform/windows/view_parts.h"

namespace shell {

Ruler::Ruler(platform::Axis axis, std::function<Place()> place) : axis_(axis), place_(std::move(place)) {
    platform::refuse_focus(*this);
}

void Ruler::paint(platform::Canvas& canvas, const platform::Rect&) {
    constexpr double kBaseline = 10, kBesideTick = 3;
    const platform::Look& look = platform::look();
    const bool across = axis_ == platform::Axis::across;
    const double length = across ? width() : height(), edge = kThickness - 1;
    const auto fill = [&](double from, double to, double outer, double inner, platform::Color color) {
        canvas.fill_rectangle(
            across ? platform::Rect{from, outer, to, inner} : platform::Rect{outer, from, inner, to}, color);
    };
    const auto label = [&, font = platform::text_style(kRulerStyle)](double at, int32_t number) {
        const platform::Canvas::Scope scope(canvas);
        const std::string text = std::to_string(number);
        platform::Point start{at + kBesideTick + 1, kBaseline};
        if (!across) {
            canvas.rotate(-90);
            start.x = -start.x - width_of(font, text);
        }
        canvas.text(font, to_utf16(text), start, look.text);
    };
    fill(0, length, 0, edge, look.panel);
    fill(0, length, edge, kThickness, look.line);

    const auto [zero, percent] = place_();
    const RulerScale scale(UnitsOfMeasurement, percent);
    if (scale.segmentLength == 0) return;
    const double spacing = scale.segmentLength / double(scale.tickHeights.size());
    for (int32_t i = int32_t(std::floor(-zero / scale.segmentLength));
         zero + i * scale.segmentLength < length; ++i) {
        double at = zero + i * scale.segmentLength;
        label(std::round(at), i * scale.labelStep);
        for (const uint8_t tall : scale.tickHeights) {
            fill(std::round(at), std::round(at) + 1, edge - tall, edge, look.faint);
            at += spacing;
        }
    }
}

}  // namespace shell
