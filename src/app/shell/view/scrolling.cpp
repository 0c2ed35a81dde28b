// Scrolling by dots, by screenfuls and by the wheel.
#include <algorithm>
#include <cmath>
#include <utility>

#include "app/shell/documents/window_focus.h"
#include "app/shell/music_view.h"
#include "app/shell/view/drawn_pages.h"
#include "engine/reports/drawn_system.h"
#include "engine/score/measures/measure.h"
#include "platform/event.h"

namespace {

constexpr double kDotsPerNotch = 54;
constexpr int kOverlap = 36;  // dots that stay in sight from one screenful to the next

// Without what key and metre take at its front.
OVPU width_of(int16_t measure) { return std::max(OVPU(MSPEC(measure).width), kStaffSpace); }

int32_t take_whole(double& amount) {
    const double whole = std::trunc(amount);
    amount -= whole;
    return int32_t(whole);
}

}  // namespace

void MusicView::PixelScroll(int32_t right, int32_t down) {
    const StWindowFocus focus(window_);
    if (is_endless(kind_))
        scroll_stretch(right);
    else
        SetHorizontalPageOffset(across_ + right);
    SetVerticalOffset(down_ + down);
}

// ---- the stretch of scroll view

double MusicView::x_of(OVPU x) const { return left_margin() - shift_ + dots(x); }

// Of the last measure that begins left of a place in the view, or else of the first one.
IMTRACKER MusicView::cell_at(double x) {
    const TMXLIST<IMTREPORT>& cells = current().cache.cells;
    const auto behind =
        std::ranges::partition_point(cells, [&](const IMTREPORT& c) { return x_of(c.cell.barlineX) <= x; });
    return (behind == cells.begin() ? *behind : *(behind - 1)).cell;
}

void MusicView::scroll_stretch(int32_t right) {
    bring_up_to_date(Wanted::kPicture);
    const TMXLIST<IMTREPORT>& cells = current().cache.cells;
    if (drawing_ || !current().playable() || !cells.count()) return;
    const int32_t before = std::exchange(shift_, shift_ + right);
    keep_within_music();
    const bool scrolled = shift_ != before;

    const IMTRACKER &first = cells[0].cell, &last = cells[cells.count() - 1].cell;
    // The clefs at the stretch's front belong only to a measure that was asked for.
    const bool begins_in_sight = first.measure > 1 && x_of(first.x) > 0 && (right < 0 || shift_ < 0);
    const bool ends_in_sight = last.measure < last_measure_ && x_of(last.x + last.width) < width();
    if (begins_in_sight)
        move_stretch(width() / 2, 0);
    else if (ends_in_sight)
        move_stretch(0, right > 0 ? width() / 2 : 0);
    if (!cells.count()) return;
    const int16_t measure = cell_at(left_margin() + 1).measure;
    if (std::exchange(measure_, measure) != measure || scrolled) moved();
}

void MusicView::keep_within_music() {
    const TMXLIST<IMTREPORT>& cells = current().cache.cells;
    const IMTRACKER& last = cells[cells.count() - 1].cell;
    if (last.measure == last_measure_) shift_ = std::min(shift_, rounded(dots(last.barlineX)));
    if (stretch_start_ == 1) shift_ = std::max(shift_, 0);
}

// Draws what is in sight, and so much to its left and right. Nothing seems to move.
void MusicView::move_stretch(double dots_behind, double dots_ahead) {
    constexpr OVPU kLongestLead = 400;
    const IMTRACKER kept = cell_at(-dots_behind);
    double start_x = x_of(kept.x);
    anchor_ = {kept.measure, start_x};
    const bool same_start = kept.measure == stretch_start_ && dots_behind == 0;
    if (!same_start) {
        stretch_start_ = kept.measure;
        while (stretch_start_ > 1 && start_x > -dots_behind) start_x -= dots(width_of(--stretch_start_));
        shift_ = rounded(left_margin() - start_x + dots(kLongestLead));  // until the anchor's place is known
    }
    dots_ahead_ = dots_ahead;
    current().stale = true;
    bring_up_to_date(Wanted::kReports);
}

int16_t MusicView::MeasNumberScreenLeft(int16_t measure) const {
    const StWindowFocus focus(window_);
    int16_t first = measure;
    double room = width() - left_margin();
    while (first > 1 && (room -= dots(width_of(int16_t(first - 1)))) >= 0) --first;
    return int16_t(std::max(1, std::min<int>(first, measure - 1)));
}

int16_t MusicView::MeasNumberScreenRight(int16_t measure) {
    const int last_in_sight = page_cache().cells.count() ? cell_at(width()).measure : measure;
    return int16_t(std::min<int>(std::max(last_in_sight, measure + 1), last_measure_));
}

// ---- by screenfuls

void MusicView::Home(bool to_end) {
    if (kind_ != kPageView) SetCurrentMeasure(to_end ? INT16_MAX : 1);
    SetHorizontalPageOffset(to_end ? most_across_ : 0);
    SetVerticalOffset(to_end ? most_down_ : 0);
}

void MusicView::PageUpDown(bool up) {
    const int32_t step = std::max(int32_t(height()) - kOverlap, 1);
    if (!SetVerticalOffset(down_ + (up ? -step : step))) turn_pages(up);
}

// To the top of what follows the pages in sight, or to the bottom of what comes before.
bool MusicView::turn_pages(bool back) {
    if (kind_ != kPageView || placed_.empty()) return false;
    if (back ? first_page_ == 1 : placed_.back().number >= last_page_) return false;
    SetCurrentPage(first_page_ + (back ? -1 : 1) * int(placed_.size()));
    SetVerticalOffset(back ? most_down_ : 0);
    return true;
}

// ---- the wheel

bool MusicView::wheel(const platform::Event& event) {
    constexpr double kZoomPerNotch = 1.12;
    if (event.button) return true;  // a tool that drags holds on to what is drawn
    const StWindowFocus focus(window_);
    if (event.kind == platform::EventKind::pinch) {
        zoom_by(event.zoom, event.point);
    } else if (event.command()) {
        zoom_by(std::pow(kZoomPerNotch, -event.wheel_down), event.point);
    } else {
        const bool sideways = event.shift() || (is_endless(kind_) && most_down_ == 0);
        wheel_rest_.x += (event.wheel_right + (sideways ? event.wheel_down : 0)) * kDotsPerNotch;
        if (const int32_t right = take_whole(wheel_rest_.x)) PixelScroll(right, 0);
        if (!sideways && event.wheel_down != 0) wheel_down(event.wheel_down);
    }
    return true;
}

// A page is turned by one more notch at its end, so that a touchpad can come to rest there.
void MusicView::wheel_down(double notches) {
    const bool back = notches < 0;
    if (down_ != (back ? 0 : most_down_)) {
        beyond_page_ = 0;
        wheel_rest_.y += notches * kDotsPerNotch;
        SetVerticalOffset(down_ + take_whole(wheel_rest_.y));
        return;
    }
    beyond_page_ = (back == (beyond_page_ < 0) ? beyond_page_ : 0) + notches;
    if (std::abs(beyond_page_) < 1) return;
    beyond_page_ = 0;
    turn_pages(back);
}
