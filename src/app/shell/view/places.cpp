// Where pages and music lie in the view, and how far it can be scrolled.
#include <algorithm>
#include <cmath>

#include "app/shell/current_tool.h"
#include "app/shell/documents/window_focus.h"
#include "app/shell/music_globals.h"
#include "app/shell/music_view.h"
#include "app/shell/view/drawn_pages.h"
#include "app/shell/view/paper.h"
#include "app/shell/view_options.h"
#include "engine/graphics/contexts/canvas_context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/layout/pages/name_room.h"
#include "engine/score/measures/measure.h"
#include "engine/score/staves/staff_slots.h"

namespace {

constexpr int kBetweenPages = 18;  // dots
constexpr int kLeastLeftMargin = 72;
constexpr OVPU kLeastNameRoom = kOvpuPerInch, kBesideNames = 24, kMostNameRoom = 3 * kOvpuPerInch;
constexpr int kNotWorthScrolling = 4;  // a page that is fitted into the window leaves a little less margin

int32_t scroll_range(double extent, double window) {
    const int32_t beyond = rounded(extent - window);
    return beyond > kNotWorthScrolling ? beyond : 0;
}

bool change(int32_t& value, int32_t wanted, int32_t most) {
    const int32_t within = std::clamp(wanted, 0, most);
    return std::exchange(value, within) != within;
}

}  // namespace

double MusicView::dots(OVPU length) const {
    return double(length) * HardContext().dots_per_inch_x * GetViewPercent() / (100.0 * kOvpuPerInch.value);
}

OVPU MusicView::length_of(double distance) const { return OVPU(distance / dots(1)); }

int32_t MusicView::top_margin() const {
    if (!is_endless(kind_)) return kPageMargin;
    return rounded(dots(kind_ == kStudioView ? GetStudioViewOVPUMargin(true) : globals_->first_staff_drop()));
}

int32_t MusicView::left_margin() const {
    if (kind_ == kStudioView) return rounded(dots(GetStudioViewOVPUMargin(false)));
    if (kind_ == kScrollingView) return std::max(kLeastLeftMargin, rounded(dots(name_room_)));
    if (kind_ == kLayerMapView) return kPageMargin;
    return std::max(kPageMargin, rounded((width() - extent_.x) / 2));
}

uint16_t MusicView::scroll_list() const { return globals_->staff_list(kind_); }

// ---- pages

// In rows, pages follow each other as long as they begin within the view.
void MusicView::place_pages() {
    placed_.clear();
    extent_ = {};
    platform::Point corner;
    for (int16_t number = first_page_;; ++number) {
        const EPOINT size = shell::page_size(number);
        const platform::Rect paper{corner.x, corner.y, corner.x + std::round(dots(size.x)),
                                   corner.y + std::round(dots(size.y))};
        placed_.push_back({number, paper});
        extent_ = {std::max(extent_.x, paper.right), std::max(extent_.y, paper.bottom)};
        if (!PageInRows || number >= last_page_) break;
        corner.x = paper.right + kBetweenPages;
        if (corner.x + kPageMargin >= width()) corner = {0, extent_.y + kBetweenPages};
        if (corner.y + kPageMargin >= height()) break;
    }
}

void MusicView::show_pages_from(int16_t first) {
    const std::vector<PlacedPage> before = std::move(placed_);
    first_page_ = first;
    place_pages();
    if (page_ < first_page_ || page_ > placed_.back().number) {
        first_page_ = page_;
        place_pages();
    }
    for (const PlacedPage& page : placed_)
        if (std::ranges::find(before, page.number, &PlacedPage::number) == before.end())
            drawn_->recall(page.number);
}

platform::Rect MusicView::paper_of(const PlacedPage& page) const {
    const double x = left_margin() - across_, y = top_margin() - down_;
    return {page.paper.left + x, page.paper.top + y, page.paper.right + x, page.paper.bottom + y};
}

// Music without pages hangs from its origin, as from a page without height.
platform::Rect MusicView::current_paper() const {
    const auto placed = std::ranges::find(placed_, page_, &PlacedPage::number);
    if (kind_ == kPageView && placed != placed_.end()) return paper_of(*placed);
    const double x = left_margin() - shift_, y = top_margin() - down_;
    return {x, y, x, y};
}

// ---- the engine's origin

EHPOINT MusicView::CalcMusicOrigin() const {
    const platform::Rect paper = current_paper();
    return {DUNIT(paper.top), DUNIT(paper.left)};
}

void MusicView::set_origin(const platform::Rect& paper) const {
    GState& state = GState::CurGState;
    state.SetDeviceUpperLeft(DUNIT(paper.left), DUNIT(paper.top));
    state.SetPageTop(HUNIT(paper.height()));
    state.scroll_music_left = DUNIT(left_margin());
    state.view_scaling = GetViewPercent();
    state.ResetOrvenaScaling(GetViewPercent());
}

void MusicView::SyncMusicOrigin() {
    if (!focused()) return;
    SetCurrentEPagePtr(&current().cache);
    set_origin(current_paper());
}

// ---- scroll values

void MusicView::moved() {
    SyncMusicOrigin();
    invalidate();
    if (on_change) on_change();
    if (active_) CurrentTool().DoScroll(false);
}

void MusicView::ScaleScrollers() {
    const StWindowFocus focus(window_);
    const platform::Rect before = current_paper();
    last_page_ = std::max<int16_t>(CountPages(), 1);
    last_measure_ = std::max<int16_t>(CountMeasures(), 1);
    page_ = std::min(page_, last_page_);
    if (measure_ > last_measure_) SetCurrentMeasure(last_measure_);

    if (kind_ == kPageView) {
        show_pages_from(std::min(first_page_, page_));
        most_across_ = scroll_range(extent_.x + 2 * kPageMargin, width());
        most_down_ = scroll_range(extent_.y + 2 * kPageMargin, height());
    } else {
        placed_.clear();
        most_across_ = 0;
        if (kind_ == kScrollingView)
            name_room_ =
                std::clamp(ReachOfNames(scroll_list(), false) + kBesideNames, kLeastNameRoom, kMostNameRoom);
        most_down_ =
            scroll_range(2 * top_margin() + std::abs(dots(stave_depth(scroll_list(), true))), height());
    }
    change(across_, across_, most_across_);
    change(down_, down_, most_down_);
    if (current_paper() != before) return moved();
    SyncMusicOrigin();
    if (on_change) on_change();
}

bool MusicView::SetCurrentPage(int32_t page) {
    const StWindowFocus focus(window_);
    const int32_t last = std::max<int16_t>(CountPages(), 1);
    const auto wanted = int16_t(std::clamp(page, 1, last));
    if (wanted == page_ && wanted == first_page_) return false;
    page_ = first_page_ = wanted;
    if (kind_ == kPageView) current().known_to_tool = false;
    ScaleScrollers();
    moved();
    return true;
}

bool MusicView::SetCurrentMeasure(int32_t measure) {
    const StWindowFocus focus(window_);
    last_measure_ = std::max<int16_t>(CountMeasures(), 1);
    const auto wanted = int16_t(std::clamp<int32_t>(measure, 1, last_measure_));
    if (wanted == stretch_start_ && shift_ == 0) return false;
    measure_ = stretch_start_ = wanted;
    shift_ = 0;
    drawn_->get(shell::kStretch).stale = true;
    moved();
    return true;
}

bool MusicView::SetHorizontalPageOffset(int32_t offset) {
    if (!change(across_, offset, most_across_)) return false;
    moved();
    return true;
}

bool MusicView::SetVerticalOffset(int32_t offset) {
    if (!change(down_, offset, most_down_)) return false;
    moved();
    return true;
}
