#include "app/shell/view/band_button.h"

#include <cmath>
#include <utility>

#include "app/shell/view/frame_painting.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/fonts.h"
#include "platform/drawing/path.h"
#include "platform/event.h"
#include "platform/windows/look.h"
#include "platform/windows/view_parts.h"

namespace shell {

namespace {

constexpr double kArrowWidth = 22, kPadding = 8;
constexpr int kFirstPause = 500, kLaterPauses = 250;  // milliseconds

// Around 0, 0.
platform::Path sign_of(BandButton::Kind kind) {
    platform::Path sign;
    if (kind == BandButton::kMenu) return sign.move_to(-3.5, -1.5).line_to(0, 2).line_to(3.5, -1.5);
    const double way = kind == BandButton::kNext || kind == BandButton::kLast ? 1 : -1;
    const bool to_end = kind == BandButton::kFirst || kind == BandButton::kLast;
    const double tip = to_end ? 0.5 : 2;
    sign.move_to(way * (tip - 4), -4).line_to(way * tip, 0).line_to(way * (tip - 4), 4);
    if (to_end) sign.move_to(way * 3.5, -4).line_to(way * 3.5, 4);
    return sign;
}

}  // namespace

BandButton::BandButton(Kind kind, std::string hint, std::function<void()> act)
    : kind_(kind), hint_(std::move(hint)), act_(std::move(act)), again_([this] { repeat(); }) {
    platform::refuse_focus(*this);
    platform::set_spoken_name(*this, hint_);
}

void BandButton::set_title(const std::string& title) {
    if (std::exchange(title_, title) == title) return;
    platform::set_spoken_name(*this, title);
    invalidate();
}

void BandButton::set_enabled(bool enabled) {
    if (std::exchange(enabled_, enabled) != enabled) invalidate();
}

double BandButton::wished_width() const {
    if (title_.empty()) return kArrowWidth;
    return std::ceil(kPadding + width_of(platform::text_style(kScrollerStyle), title_) + kArrowWidth);
}

void BandButton::paint(platform::Canvas& canvas, const platform::Rect&) {
    const platform::Look& look = platform::look();
    if (enabled_ && under_mouse_) fill_rounded(canvas, bounds(), 4, held_ ? look.faint : look.line);
    const platform::Color ink = enabled_ ? look.text : look.line;
    paint_label(canvas, platform::text_style(kScrollerStyle), title_, kPadding, bounds(), ink);
    canvas.translate(width() - kArrowWidth / 2, height() / 2);
    canvas.stroke(sign_of(kind_),
                  {.color = ink, .width = 1.4, .cap = platform::Cap::round, .join = platform::Join::round});
}

void BandButton::mouse(const platform::Event& event) {
    under_mouse_ = event.kind != platform::EventKind::mouse_leave && bounds().contains(event.point);
    invalidate();
    if (event.kind == platform::EventKind::mouse_down && enabled_) return press();
    if (event.kind != platform::EventKind::mouse_up || !std::exchange(held_, false)) return;
    again_.stop();
    if (under_mouse_ && (kind_ == kFirst || kind_ == kLast)) act_();
}

void BandButton::press() {
    held_ = under_mouse_ = kind_ != kMenu;  // a menu takes the mouse away
    if (kind_ == kFirst || kind_ == kLast) return;
    if (held_) again_.once(kFirstPause);
    act_();
}

void BandButton::repeat() {
    again_.once(kLaterPauses);
    if (under_mouse_) act_();
}

}  // namespace shell
