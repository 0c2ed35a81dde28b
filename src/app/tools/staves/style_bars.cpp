#include "app/tools/staves/style_bars.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "app/editing/cell_geometry.h"
#include "app/settings/staves/style_selection_dialog.h"
#include "app/shell/current_view.h"
#include "app/shell/life/preferences.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/reports/page.h"
#include "engine/reports/page_space.h"
#include "engine/score/measures/own_key_and_metre.h"
#include "engine/store/current_document.h"
#include "engine/utility/texts/unicode.h"
#include "platform/drawing/fonts.h"

namespace {

const Preferences kStored{Preference(510, ShowStaffStyleList), Preference(600, ShowStaffStyleNames)};

// OVPU from one bar to the next. Three quarters of it is the bar.
float step_of_bars() {
    const float step = ShowStaffStyleNames ? 60 : 24;
    return step * float(GetCurrentEPagePtr()->percent()) / float(GetViewPercent());
}
float height_of_bars() { return step_of_bars() * 3 / 4; }

EFRECT on_overlay(const ERECT& page) {
    const EHPOINT from = page_to_device({page.left, page.top}),
                  to = page_to_device({page.right, page.bottom});
    return ToOverlay(EHRECT{from.v, from.h, to.v, to.h});
}

bool holds(const EFRECT& r, FPOINT p) {
    return r.left <= p.x && p.x <= r.right && r.bottom <= p.y && p.y <= r.top;
}

// The style's name, as far as it has room in the bar.
OverlayItem name_in_bar(int16_t style, const EFRECT& bar) {
    constexpr float kInset = 6;
    const double ovpu_per_dot = ToOverlay(EHPOINT{0, 1}).x - ToOverlay(EHPOINT{0, 0}).x;
    const platform::Font font(platform::kSansFamily, height_of_bars() * 0.7 / ovpu_per_dot);
    std::u16string text = to_utf16(NameOfStyle(style));
    const double room = (bar.right - bar.left - 2 * kInset) / ovpu_per_dot;
    while (!text.empty() && font.width(text) > room) text.pop_back();
    const float descent = float(font.descent() * ovpu_per_dot);
    OverlayItem item = OverlayItem::text_at({bar.left + kInset, bar.bottom + descent}, to_utf8(text),
                                            ECOLOR_WHITE, float(font.size()));
    item.below_music = true;
    return item;
}

}  // namespace

void StyleBars::Build() {
    bars_.clear();
    for (int16_t staff = 0; STAFFSTYLE_ASSIGN::Sweep(staff);)
        for (const STAFFSTYLE_ASSIGN_REC& record : STAFFSTYLE_ASSIGN_LIST(staff))
            if (Bar bar = MakeBar(staff, record); !bar.places.empty()) bars_.push_back(std::move(bar));
    Show();
}

void StyleBars::Hide() {
    bars_.clear();
    overlay_.Hide();
}

StyleBars::Bar StyleBars::MakeBar(int16_t staff, const STAFFSTYLE_ASSIGN_REC& record) const {
    const MEASRANGE range = record.assignment.range;
    Bar bar{staff, record, {}};
    for (int16_t system = 0; const IMTREPORT& report : GetCurrentEPagePtr()->cells) {
        const IMTRACKER& cell = report.cell;
        const MEASRANGE measure(cell.measure, 0, cell.measure, kMeasureEnd);
        MEASRANGE covered;
        if (cell.staff != staff || !MEASRANGE::Intersect(range, measure, covered)) continue;
        const EFRECT place = on_overlay(ComputeIMTRect(cell, covered.start.odu, covered.end.odu));
        if (std::exchange(system, cell.system) == cell.system)
            bar.places.back().right = place.right;
        else
            bar.places.push_back(place);
    }
    const float step = step_of_bars();
    for (EFRECT& place : bar.places) {
        place.bottom = place.top + step - height_of_bars();
        place.top += step;
        while (IsCovered(place)) place.bottom += step, place.top += step;
    }
    return bar;
}

bool StyleBars::IsCovered(const EFRECT& place) const {
    for (const Bar& bar : bars_)
        for (const EFRECT& other : bar.places)
            if (place.left < other.right && other.left < place.right && place.bottom < other.top &&
                other.bottom < place.top)
                return true;
    return false;
}

void StyleBars::Show() {
    std::vector<OverlayItem> items;
    for (const Bar& bar : bars_) {
        const ECOLOR color = GetOrvenaItemColor(bar.selected ? ECI_STAFF_STYLE_ALT : ECI_STAFF_STYLE);
        for (const EFRECT& place : bar.places) {
            items.push_back(OverlayItem::fill(place, color, true));
            if (ShowStaffStyleNames) items.push_back(name_in_bar(bar.record.assignment.style, place));
        }
    }
    overlay_.Show(std::move(items));
}

bool StyleBars::Select(EHPOINT place, bool toggle) {
    const FPOINT at = ToOverlay(place);
    bool hit = false;
    for (Bar& bar : bars_) {
        const bool here = std::ranges::any_of(bar.places, [=](const EFRECT& r) { return holds(r, at); });
        bar.selected = toggle ? bar.selected != here : here;
        hit |= here;
    }
    Show();
    return hit;
}

void StyleBars::Deselect() {
    if (std::ranges::none_of(bars_, &Bar::selected)) return;
    for (Bar& bar : bars_) bar.selected = false;
    Show();
}

const StyleBars::Bar* StyleBars::At(EHPOINT place) const {
    const FPOINT at = ToOverlay(place);
    for (const Bar& bar : bars_ | std::views::reverse)
        if (std::ranges::any_of(bar.places, [=](const EFRECT& r) { return holds(r, at); })) return &bar;
    return nullptr;
}

// From the last one of a staff, so that the others keep their indexes.
void StyleBars::DeleteSelected() {
    for (const Bar& bar : bars_ | std::views::reverse) {
        if (!bar.selected) continue;
        const STAFFSTYLE_ASSIGN& assignment = bar.record.assignment;
        STAFFSTYLE_ASSIGN_LIST::DeleteIncident(bar.staff, bar.record.index);
        const MEASRANGE range = assignment.range;
        if (STAFFSTYLE(assignment.style).IsFullMeasureStyle())
            UpdateFloatKeyAndTimeRecords(bar.staff, range.start.measure, range.end.measure);
        if (!CurrOrvenaDocClass::CurrentOrvenaPart)
            STAFFSTYLE_ASSIGN_LIST::DeleteMatchingStylesFromParts(assignment, bar.staff);
        ApplyAutomaticSpacing(range.start.measure, range.end.measure, bar.staff);
    }
}

StyleBars& StyleBarsOnPage() {
    static StyleBars bars;
    return bars;
}
