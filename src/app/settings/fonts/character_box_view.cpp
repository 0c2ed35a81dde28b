#include "app/settings/fonts/character_box_view.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/fonts/font_metrics.h"
#include "platform/drawing/canvas.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/windows/cursors.h"

using platform::Event;
using platform::EventKind;
using platform::Point;
using platform::Rect;

namespace {

constexpr platform::Color kCellColor{0, 0, 255}, kGuideColor{0, 160, 0}, kBoxColor{255, 0, 0};
constexpr int16_t kNoMoreZoomCursor = 139, kZoomOutCursor = 140, kZoomInCursor = 141;

enum class PaperMouse : uint8_t { kEdits, kMovesPaper, kZoomsIn, kZoomsOut };

PaperMouse what_mouse_does(const Event& event) {
    const bool shift = event.modifiers & platform::kShift, alt = event.modifiers & platform::kOption;
    if (!(event.modifiers & platform::kCommand) || !(shift || alt)) return PaperMouse::kEdits;
    return !shift ? PaperMouse::kMovesPaper : alt ? PaperMouse::kZoomsOut : PaperMouse::kZoomsIn;
}

bool is_near(double a, double b) {
    constexpr double kReach = 2;
    return std::abs(a - b) <= kReach;
}
bool is_within(double at, double from, double to) { return at >= from && at <= to; }

}  // namespace

CharacterBoxView::CharacterBoxView(std::function<void()> changed) : changed_(std::move(changed)) {}

void CharacterBoxView::show(const Shown& shown) {
    shown_ = shown;
    shown_.percent = std::clamp(shown.percent, kLeastPercent, kMostPercent);
    invalidate();
}

void CharacterBoxView::centre() {
    moved_ = {};
    invalidate();
}

// ---- places, in dots of the view

const CFontMetrics& CharacterBoxView::metrics() const { return MetricsOf(shown_.font); }

// A point is a dot at 100 %.
float CharacterBoxView::size() const { return float(kAnnotatedPoints * shown_.percent) / 100; }

float CharacterBoxView::dots(OFIX length) const { return float(length) * size() / kAnnotatedSize; }

Point CharacterBoxView::origin() const {
    const float ascent = metrics().ascent(size()), descent = metrics().descent(size());
    const double zoom = shown_.percent / 100.0;
    return {(width() - metrics().GetCharWidth(shown_.character, size())) / 2 + moved_.x * zoom,
            (height() + ascent - descent) / 2 + moved_.y * zoom};
}

Rect CharacterBoxView::place(const CharAnnotation& annotation) const {
    const EFRECT box = GetCharBox(metrics(), shown_.character, size(), annotation);
    const Point from = origin();
    return {from.x + box.left, from.y - box.top, from.x + box.right, from.y - box.bottom};
}

Point CharacterBoxView::guides() const {
    const Point from = origin();
    return {from.x + dots(shown_.annotation.reference_x), from.y - dots(shown_.annotation.reference_y)};
}

// ---- painting

void CharacterBoxView::paint(platform::Canvas& canvas, const Rect&) {
    const auto cross = [&](Point at, platform::Color color) {
        canvas.line({0, at.y}, {width(), at.y}, {color});
        canvas.line({at.x, 0}, {at.x, height()}, {color});
    };
    canvas.fill_rectangle(bounds(), platform::kWhite);
    metrics().draw(canvas, shown_.character, origin(), size(), platform::kBlack);
    canvas.set_smooth(false);
    if (shown_.cell) cross(origin(), kCellColor), canvas.stroke_rectangle(place({}), {kCellColor});
    if (shown_.guides) cross(guides(), kGuideColor);
    if (shown_.box) canvas.stroke_rectangle(place(shown_.annotation), {kBoxColor});
}

// ---- the mouse

CharacterBoxView::Grip CharacterBoxView::grip_at(Point at) const {
    Grip grip;
    const Rect box = place(shown_.annotation);
    if (shown_.box && is_within(at.y, box.top - 2, box.bottom + 2))
        grip.across = is_near(at.x, box.left)    ? Line::kLeftOrTop
                      : is_near(at.x, box.right) ? Line::kRightOrBottom
                                                 : Line::kNone;
    if (shown_.box && is_within(at.x, box.left - 2, box.right + 2))
        grip.down = is_near(at.y, box.top)      ? Line::kLeftOrTop
                    : is_near(at.y, box.bottom) ? Line::kRightOrBottom
                                                : Line::kNone;
    if (!shown_.guides) return grip;
    if (grip.across == Line::kNone && is_near(at.x, guides().x)) grip.across = Line::kGuide;
    if (grip.down == Line::kNone && is_near(at.y, guides().y)) grip.down = Line::kGuide;
    return grip;
}

int16_t CharacterBoxView::cursor_for(const Event& event) const {
    switch (what_mouse_does(event)) {
        case PaperMouse::kMovesPaper:
            return platform::kHandCursor;
        case PaperMouse::kZoomsIn:
            return shown_.percent < kMostPercent ? kZoomInCursor : kNoMoreZoomCursor;
        case PaperMouse::kZoomsOut:
            return shown_.percent > kLeastPercent ? kZoomOutCursor : kNoMoreZoomCursor;
        case PaperMouse::kEdits:
            break;
    }
    const auto [across, down] = grip_at(event.point);
    if (down == Line::kNone)
        return across == Line::kNone ? platform::kArrowCursor : platform::kLeftRightCursor;
    if (across == Line::kNone) return platform::kUpDownCursor;
    if (across == Line::kGuide || down == Line::kGuide) return platform::kArrowCursor;
    return across == down ? platform::kFallingCursor : platform::kRisingCursor;
}

void CharacterBoxView::mouse(const Event& event) {
    if (event.kind == EventKind::mouse_move) set_cursor(cursor_for(event));
    if (event.kind != EventKind::mouse_down) return;
    switch (what_mouse_does(event)) {
        case PaperMouse::kMovesPaper:
            return drag_paper(event.point);
        case PaperMouse::kZoomsIn:
            return zoom(true);
        case PaperMouse::kZoomsOut:
            return zoom(false);
        case PaperMouse::kEdits:
            break;
    }
    if (const Grip grip = grip_at(event.point); grip.holds()) drag(grip, event.point);
}

void CharacterBoxView::drag_paper(Point from) {
    const Point before = moved_;
    platform::track_mouse([&](const Event& event) {
        const double zoom = shown_.percent / 100.0;
        moved_ = {before.x + (event.point.x - from.x) / zoom, before.y + (event.point.y - from.y) / zoom};
        invalidate();
    });
}

// When the button is up again.
void CharacterBoxView::zoom(bool in) {
    if (!platform::track_mouse([](const Event&) {})) return;
    Shown zoomed = shown_;
    zoomed.percent = in ? zoomed.percent * 2 : zoomed.percent / 2;
    show(zoomed);
    changed_();
}

// An edge stops at the opposite one.
void CharacterBoxView::drag(Grip grip, Point from) {
    const CharAnnotation before = shown_.annotation;
    const OFIX cell_width(metrics().GetCharWidth(shown_.character, kAnnotatedSize));
    const OFIX cell_height(metrics().ascent(kAnnotatedSize) + metrics().descent(kAnnotatedSize));
    platform::track_mouse([&](const Event& event) {
        const OFIX right((event.point.x - from.x) / dots(1)), up((from.y - event.point.y) / dots(1));
        CharAnnotation& now = shown_.annotation;
        if (grip.across == Line::kGuide) now.reference_x = before.reference_x + right;
        if (grip.across == Line::kLeftOrTop)
            now.left = std::min(before.left + right, before.right + cell_width);
        if (grip.across == Line::kRightOrBottom)
            now.right = std::max(before.right + right, before.left - cell_width);
        if (grip.down == Line::kGuide) now.reference_y = before.reference_y + up;
        if (grip.down == Line::kLeftOrTop) now.top = std::max(before.top + up, before.bottom - cell_height);
        if (grip.down == Line::kRightOrBottom)
            now.bottom = std::min(before.bottom + up, before.top + cell_height);
        invalidate();
        changed_();
    });
}
