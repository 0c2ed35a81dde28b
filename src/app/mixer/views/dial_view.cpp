#include <cmath>
#include <numbers>

#include "app/mixer/views/level_view.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/path.h"
#include "platform/windows/look.h"

namespace {

constexpr double kLowestAngle = 225, kSweep = 270, kFullCircle = 360;

platform::Point at_angle(platform::Point middle, double radius, double degrees) {
    const double angle = degrees * std::numbers::pi / 180;
    return {middle.x + radius * std::sin(angle), middle.y - radius * std::cos(angle)};
}

platform::Path arc(platform::Point middle, double radius, double from, double to) {
    constexpr double kStep = 5;
    platform::Path path;
    const platform::Point first = at_angle(middle, radius, from);
    path.move_to(first.x, first.y);
    const int steps = std::max(int(std::ceil(std::abs(to - from) / kStep)), 1);
    for (int step = 1; step <= steps; ++step) {
        const platform::Point next = at_angle(middle, radius, from + (to - from) * step / steps);
        path.line_to(next.x, next.y);
    }
    return path;
}

}  // namespace

double TDialView::radius() const { return std::min(width(), height()) / 2 - (tick_marks_ ? 5 : 1.5); }

double TDialView::angle_of(int value) const { return kLowestAngle + kSweep * value / (level.most() + 1); }

bool TDialView::begin_drag(platform::Point place) {
    if (std::hypot(place.x - middle().x, place.y - middle().y) > radius()) return false;
    return move_to(value_at(place)), true;
}

// The gap below belongs to the nearer end.
int TDialView::value_at(platform::Point place) const {
    const double from_top = std::atan2(place.x - middle().x, middle().y - place.y) * 180 / std::numbers::pi;
    const double turned = std::fmod(from_top - kLowestAngle + 2 * kFullCircle, kFullCircle);
    if (turned > (kSweep + kFullCircle) / 2) return 0;
    return std::min(int(turned * (level.most() + 1) / kSweep), level.most());
}

void TDialView::paint(platform::Canvas& canvas, const platform::Rect&) {
    constexpr double kThick = 2.5;
    const platform::Look& look = platform::look();
    const double ring = radius() - kThick / 2, knob = ring - kThick - 0.5;
    const platform::Point centre = middle();
    const auto stroke = [&](const platform::Path& path, platform::Color color, double width) {
        canvas.stroke(path, {.color = shade(color), .width = width, .cap = platform::Cap::round});
    };
    for (int mark = 0; mark < tick_marks_; ++mark) {
        const double angle = kFullCircle * mark / tick_marks_;
        canvas.line(at_angle(centre, radius() + 1.5, angle), at_angle(centre, radius() + 4.5, angle),
                    {.color = look.faint});
    }
    stroke(arc(centre, ring, kLowestAngle, kLowestAngle + kSweep), look.line, kThick);
    canvas.fill_ellipse({centre.x - knob, centre.y - knob, centre.x + knob, centre.y + knob},
                        is_dragged() || has_focus() ? look.accent : look.field);
    canvas.stroke_ellipse({centre.x - knob, centre.y - knob, centre.x + knob, centre.y + knob},
                          {.color = shade(look.faint)});
    if (!applies()) return;
    const platform::Color hand = is_dragged() || has_focus() ? look.on_accent : look.text;
    if (is_mixed()) {
        constexpr double kDot = 1.5;
        canvas.fill_ellipse({centre.x - kDot, centre.y - kDot, centre.x + kDot, centre.y + kDot}, hand);
        return;
    }
    const double angle = angle_of(value()),
                 start = level.which == kPanController ? kFullCircle : kLowestAngle;
    if (angle != start) stroke(arc(centre, ring, start, angle), look.accent, kThick);
    const platform::Point tip = at_angle(centre, knob - 1.5, angle);
    canvas.line(centre, tip, {.color = shade(hand), .width = 2, .cap = platform::Cap::round});
}
