#include "app/shell/view/scrollers.h"

#include <charconv>
#include <cmath>

#include "app/dialogs/items/user_units.h"
#include "app/shell/commands/layer_switch.h"
#include "app/shell/documents/window_focus.h"
#include "app/shell/message_bar.h"
#include "app/shell/music_view.h"
#include "app/shell/view/frame_painting.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/score/frames/layers.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"
#include "engine/text/staff_names.h"
#include "engine/utility/texts/texts.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/fonts.h"
#include "platform/windows/look.h"
#include "texts/10002-scrollers.h"
#include "texts/10009-scroll-positions.h"

namespace shell {

namespace {

constexpr int kLineStep = 18;  // dots
constexpr double kGap = 8, kInset = 3;
constexpr int16_t kLayerMenu = 230;

std::string caption(bool pages) { return HardGetString(pages ? kPageScrollerName : kMeasureScrollerName); }
std::string layer_name(int16_t layer) { return platform::menu(kLayerMenu)->items.at(size_t(layer)).text; }

// What a click beside the thumb scrolls.
int screenful(double window) { return rounded(window * 3 / 4); }

// How far the view's edge lies within the page, in the person's unit.
std::string within_page(int32_t offset) {
    return OVPUsToUserUnits(GState::CurGState.HDOUBLEtoEDOUBLE_X(offset - MusicView::kPageMargin));
}

}  // namespace

// ---- up and down

VScrollBar::VScrollBar(MusicView& view) : ScrollBar(platform::Axis::down), view_(view) {
    on_scroll = [this](int value, int screenfuls) {
        const StWindowFocus focus(view_.window());
        view_.SetVerticalOffset(
            screenfuls ? view_.GetVerticalOffset() + screenfuls * screenful(view_.height()) : value);
        if (dragged()) report();
    };
    on_release = HardResetMessage;
}

void VScrollBar::follow_view() {
    set({.largest = view_.GetVerticalScrollMax(),
         .page = int(view_.height()),
         .step = kLineStep,
         .value = view_.GetVerticalOffset()});
}

void VScrollBar::report() {
    view_.SyncMusicOrigin();
    if (!is_endless(view_.GetTmxView()))
        return HardMessage(kPlaceFromTop, {within_page(view_.GetVerticalOffset())});
    IU_TRACK_TYPE track = kStaffTrack;
    if (const int16_t staff = ssys_spot(curIUscroll, GState::CurGState.DUNITtoOVPU_Y(0), &track))
        HardMessage(kPlaceOfStaff, {GetStaffName(staff, 0, track)});
}

// ---- the band

ScrollBand::ScrollBand(MusicView& view)
    : view_(view),
      layer_(BandButton::kMenu, HardGetString(kLayerScrollerName), [this] { choose_layer(); }),
      arrows_{
          {BandButton::kFirst, HardGetString(kFirstPageHint), [&view] { view.SetCurrentPage(1); }},
          {BandButton::kPrevious, HardGetString(kPreviousPageHint),
           [&view] { view.SetCurrentPage(view.GetCurrentPage() - 1); }},
          {BandButton::kNext, HardGetString(kNextPageHint),
           [&view] { view.SetCurrentPage(view.GetCurrentPage() + 1); }},
          {BandButton::kLast, HardGetString(kLastPageHint), [&view] { view.SetCurrentPage(INT16_MAX); }},
      } {
    platform::refuse_focus(*this);
    layer_.set_title(layer_name(view.layer()));
    box_.on_enter = [this](const std::string& typed) { go_to(typed); };
    box_.on_leave = [&view] { view.take_focus(); };
    bar_.on_scroll = [this](int value, int screenfuls) { scroll(value, screenfuls); };
    bar_.on_release = HardResetMessage;
}

double ScrollBand::wished_height() { return std::round(platform::text_style(kScrollerStyle).size()) + 19; }

bool ScrollBand::shows_pages() const { return view_.GetTmxView() == kPageView; }

void ScrollBand::follow_view() {
    if (shows_pages() != arranged_for_pages_) {
        end_typing();
        arrange();
    }
    layer_.set_title(layer_name(view_.layer()));
    if (!shows_pages()) {
        constexpr int kMeasuresInSight = 8;  // roughly: for the size of the thumb
        const StWindowFocus focus(view_.window());
        box_.set_digits_only(!GetTranslateMeasureNumbers());
        box_.set_text(MeasureNumberToMeasureStr(view_.GetCurrentMeasure()));
        return bar_.set({1, view_.GetMaxMeasure(), kMeasuresInSight, 1, view_.GetCurrentMeasure()});
    }
    const int16_t page = view_.GetCurrentPage();
    box_.set_digits_only(true);
    box_.set_text(std::to_string(page));
    for (const auto back : {BandButton::kFirst, BandButton::kPrevious}) arrows_[back].set_enabled(page > 1);
    for (const auto on : {BandButton::kNext, BandButton::kLast})
        arrows_[on].set_enabled(page < view_.GetMaxPage());
    bar_.set(
        {0, view_.GetHorizontalPageMax(), int(view_.width()), kLineStep, view_.GetHorizontalPageOffset()});
}

void ScrollBand::arrange() {
    constexpr double kPageBox = 44, kMeasureBox = 60, kShortestBar = 60;
    const bool pages = arranged_for_pages_ = shows_pages();
    platform::set_spoken_name(box_, caption(pages));
    double x = kInset;
    const auto next = [&](platform::View& part, double wide) {
        platform::place_in(*this, part, {x, 1 + kInset, x + wide, height() - kInset});
        x += wide;
    };
    const auto arrow = [&](BandButton::Kind kind) {
        next(arrows_[kind], pages ? arrows_[kind].wished_width() : 0);
    };
    next(layer_, layer_.wished_width());
    x += kInset + std::ceil(2 * kGap + width_of(platform::text_style(kScrollerStyle), caption(pages)));
    arrow(BandButton::kFirst);
    arrow(BandButton::kPrevious);
    next(box_, pages ? kPageBox : kMeasureBox);
    arrow(BandButton::kNext);
    arrow(BandButton::kLast);

    const double thickness = platform::ScrollBar::thickness(),
                 top = std::round((height() + 1 - thickness) / 2);
    x += kGap;
    platform::place_in(*this, bar_,
                       {x, top, std::max(x + kShortestBar, width() - thickness), top + thickness});
    invalidate();
}

void ScrollBand::paint(platform::Canvas& canvas, const platform::Rect&) {
    const platform::Look& look = platform::look();
    canvas.fill_rectangle(bounds(), look.panel);
    canvas.fill_rectangle({0, 0, width(), 1}, look.line);
    const double x = layer_.width() + 2 * kInset;
    canvas.fill_rectangle({x, kGap, x + 1, height() - kGap + 1}, look.line);
    paint_label(canvas, platform::text_style(kScrollerStyle), caption(shows_pages()), x + kGap + 2,
                {0, 1, width(), height()}, look.text);
}

void ScrollBand::choose_layer() {
    platform::Menu layers = *platform::menu(kLayerMenu);
    layers.items.resize(kLayers);
    for (int16_t layer = 0; layer < kLayers; ++layer)
        layers.items[size_t(layer)].enabled = true,
        layers.items[size_t(layer)].checked = layer == view_.layer();
    const platform::Command chosen = platform::choose_from(layers, layer_, {0, layer_.height()});
    const StWindowFocus focus(view_.window());
    for (int16_t layer = 0; layer < kLayers; ++layer)
        if (chosen == layers.items[size_t(layer)].code) LayerSwitch(layer);
}

// What names no page or measure of the document changes nothing.
void ScrollBand::go_to(const std::string& typed) {
    const StWindowFocus focus(view_.window());
    if (shows_pages()) {
        int32_t page = 0;
        std::from_chars(typed.data(), typed.data() + typed.size(), page);
        if (page >= 1 && page <= view_.GetMaxPage() && view_.SetCurrentPage(page))
            view_.SetHorizontalPageOffset(0);
        return;
    }
    const int16_t measure = MeasureStrToMeasureNumber(typed, GetTranslateMeasureNumbers());
    if (measure >= 1 && measure <= view_.GetMaxMeasure()) view_.SetCurrentMeasure(measure);
}

void ScrollBand::scroll(int value, int screenfuls) {
    const StWindowFocus focus(view_.window());
    end_typing();
    view_.take_focus();
    if (!shows_pages()) {
        const int16_t now = view_.GetCurrentMeasure();
        if (screenfuls)
            value = screenfuls < 0 ? view_.MeasNumberScreenLeft(now) : view_.MeasNumberScreenRight(now);
        view_.SetCurrentMeasure(value);
    } else {
        if (screenfuls) value = view_.GetHorizontalPageOffset() + screenfuls * screenful(view_.width());
        view_.SetHorizontalPageOffset(value);
        if (bar_.dragged()) HardMessage(kPlaceFromLeft, {within_page(value)});
    }
    follow_view();  // the bar has moved by itself, also where the view didn't
}

}  // namespace shell
