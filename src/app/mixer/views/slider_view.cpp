#include <algorithm>
#include <cmath>

#include "app/mixer/views/level_view.h"
#include "engine/records/rounding.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/path.h"
#include "platform/windows/look.h"

namespace {

constexpr double kThumbLength = 10, kThumbBreadth = 16, kGroove = 4;

platform::Path round_box(const platform::Rect& box, double round) {
    constexpr double kBend = 0.5523;  // of a cubic curve that follows a quarter of a circle
    const double r = std::min({round, box.width() / 2, box.height() / 2}), c = r * (1 - kBend);
    const auto [left, top, right, bottom] = box;
    platform::Path path;
    path.move_to(left + r, top)
        .line_to(right - r, top)
        .cubic_to(right - c, top, right, top + c, right, top + r);
    path.line_to(right, bottom - r).cubic_to(right, bottom - c, right - c, bottom, right - r, bottom);
    path.line_to(left + r, bottom).cubic_to(left + c, bottom, left, bottom - c, left, bottom - r);
    path.line_to(left, top + r).cubic_to(left, top + c, left + c, top, left + r, top).close();
    return path;
}

}  // namespace

double SliderView::track() const { return (is_level() ? width() : height()) - kThumbLength - 2; }

double SliderView::thumb() const { return kThumbLength / 2 + 1 + track() * value() / level.most(); }

// A press beside the thumb moves it a page towards there.
bool SliderView::begin_drag(platform::Point place) {
    constexpr int kPage = 10;
    grip_ = along(place) - thumb();
    if (std::abs(grip_) <= kThumbLength / 2) return true;
    return move_to(value() + (grip_ > 0 ? kPage : -kPage)), false;
}

int SliderView::value_at(platform::Point place) const {
    return rounded((along(place) - grip_ - kThumbLength / 2 - 1) * level.most() / std::max(track(), 1.0));
}

void SliderView::paint(platform::Canvas& canvas, const platform::Rect&) {
    const platform::Look& look = platform::look();
    const double length = is_level() ? width() : height(), middle = (is_level() ? height() : width()) / 2;
    const auto box = [&](double from, double to, double breadth) -> platform::Rect {
        if (is_level()) return {from, middle - breadth / 2, to, middle + breadth / 2};
        return {middle - breadth / 2, length - to, middle + breadth / 2, length - from};
    };
    canvas.fill(round_box(box(1, length - 1, kGroove), kGroove), shade(look.line));
    if (!applies()) return;
    if (!is_mixed()) canvas.fill(round_box(box(1, thumb(), kGroove), kGroove), shade(look.accent));
    const platform::Path grip =
        round_box(box(thumb() - kThumbLength / 2, thumb() + kThumbLength / 2, kThumbBreadth), 3);
    canvas.fill(grip, is_dragged() ? look.accent : look.field);
    canvas.stroke(grip, {.color = shade(has_focus() ? look.accent : look.faint)});
}
