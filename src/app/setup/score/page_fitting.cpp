#include "app/setup/score/page_fitting.h"

#include <algorithm>

#include "app/shell/life/preferences.h"
#include "engine/layout/asks.h"
#include "engine/layout/pages/even_systems.h"
#include "engine/layout/pages/page_resetting.h"
#include "engine/layout/update.h"
#include "engine/records/rounding.h"
#include "engine/score/pages/pages.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "engine/text/page_texts.h"
#include "engine/utility/texts/texts.h"
#include "texts/3000-page-edits.h"

namespace {

const Preferences kFitSettings{
    Preference(922, MinSystemReduction).within(10, 100),
    Preference(936, MinPageFullPercent).within(0, 100),
};

constexpr OVPU MinSpaceBetweenStaves = -160;

class PageFit {
public:
    PageFit(int16_t page, const FitLimits& limits) : page_(page), limits_(limits) {}

    // Whether anything changed.
    bool run() {
        lay_out();
        if (!needs_adjustment(true)) return false;
        raise_first_system();
        if (needs_adjustment(true)) close_gaps_between_systems();
        shrink();
        return true;
    }

private:
    void lay_out() const { recalc(kScoreStaves, page_); }
    void take_format() const {
        RedefinePages(PageSides::kAll, page_, INT16_MAX, false);
        lay_out();
    }

    // Overfull, or with a hole while music follows.
    bool needs_adjustment(bool with_top_margins) const {
        const PAGESPEC record(page_);
        PAGESPEC next;
        const bool music_follows = next.LoadPageSpec(int16_t(page_ + 1));
        const OVPU height = -record.GetTotalSystemHeight(next, true, with_top_margins),
                   room = record.GetLayoutSpace();
        return height > room ||
               (music_follows && leaves_hole(room, height, next.firstSystem - record.firstSystem));
    }

    // Titles can fill the page of a lone system, but not those behind it. Several systems can stand far apart
    // since another one just misses its room.
    bool leaves_hole(OVPU room, OVPU height, int systems) const {
        const bool has_titles = limits_.titles > 0;  // which take room that a system can just miss
        constexpr int32_t kSmaller = 60;             // percent, by size and by closer staves
        const int32_t slightly_smaller = has_titles ? 90 : 95;
        const OVPU far_apart = (has_titles ? 10 : 12) * kStaffSpace;
        const OVPU music = height - limits_.titles, least = scaled(room, MinPageFullPercent, 100);
        const auto takes_another = [&](int32_t percent) {
            return limits_.titles + scaled(music * (systems + 1) / systems, percent, 100) <= room;
        };
        return height < least || (systems == 1 && music < least && takes_another(kSmaller)) ||
               (systems > 1 && room - height > far_apart * (systems - 1) && takes_another(slightly_smaller));
    }

    // Texts that hang from the top of the page, unless they stand far down.
    OVPU lowest_obstacle() const {
        constexpr OVPU kBelowMargin = -72, kBelowText = -144, kSearchDepth = -863;
        OVPU lowest = std::min(kBelowMargin, limits_.first_system_top);
        PageTextAssign text;
        uint16_t page = 0;
        for (int16_t index = -1; text.SweepPageTextAssign(page, index);)
            if ((page ? page == page_ : text.IsOnPage(page_)) && text.GetAlignVert() == kAlignTop &&
                text.y < 0 && OVPU(text.y) >= kSearchDepth)
                lowest = std::min(lowest, OVPU(text.y) + kBelowText);
        return lowest;
    }

    void raise_first_system() const {
        constexpr int16_t kStep = 10;
        const OVPU obstacle = lowest_obstacle();
        while (OVPU(uPageFormat.firstSystemTop + kStep) <= obstacle && needs_adjustment(true)) {
            uPageFormat.firstSystemTop += kStep;
            take_format();
        }
    }

    void close_gaps_between_systems() const {
        uPageFormat.systemDistance = 0;
        take_format();
    }

    void shrink() const {
        bool smallest = uPageFormat.systemPercent <= MinSystemReduction, closest = false,
             reduced_last = false;
        while (needs_adjustment(true) && !(smallest && closest)) {
            reduced_last = !smallest && (closest || !reduced_last);
            if (reduced_last) {
                smallest = --uPageFormat.systemPercent <= MinSystemReduction;
                uPageFormat.staffHeight = int16_t(scaled(scaled(uPageFormat.staffHeight * 4, 99, 100), 1, 4));
            } else {
                closest = AdjustStaffSpace(limits_);
            }
            take_format();
        }
    }

    const int16_t page_;
    const FitLimits& limits_;
};

}  // namespace

OVPU ExtraHeightOfTablature(int16_t number) {
    const STAFFSPEC staff(number);
    return staff.is_tablature() ? staff.GetStaffBottomOVPU(0) + 4 * kStaffSpace : OVPU(0);
}

bool AdjustStaffSpace(const FitLimits& limits) {
    constexpr OVPU kStep = 4;
    const IULIST before(kScoreStaves);
    if (!GetAutoAdjustStaffSepar() || before.count() < 2) return true;
    bool at_limit = false, moved = false;
    OVPU above = before[0].separation;
    for (int16_t index = 1; index < before.count(); ++index) {
        const int16_t upper = before[index - 1].staff;
        const OVPU old_gap = before[index].separation - before[index - 1].separation;
        const OVPU closest = MinSpaceBetweenStaves + ExtraHeightOfTablature(upper);
        const auto kept = limits.closest_below.find(upper);
        const OVPU gap =
            std::min({old_gap + kStep, closest, kept == limits.closest_below.end() ? closest : kept->second});
        at_limit |= old_gap + kStep > closest;
        moved |= gap > old_gap;
        INSTUSED slot = before[index];
        above = slot.separation = above + gap;
        slot.Save(kScoreStaves, index, false);
        if (index == 1) SetDefaultStaffSepar(gap - ExtraHeightOfTablature(upper));
    }
    return at_limit || !moved;
}

bool FitSystemsToPage(const FitLimits& limits) {
    int16_t page = 1;
    while (page < CountPages() && PAGESPEC(page).firstSystem == kPageWithoutMusic) ++page;
    Edit edit(kUndoFitSystemsToPages);
    if (PAGESPEC(page).firstSystem != kPageWithoutMusic && PageFit(page, limits).run()) {
        SpaceSystemsEvenly({.resetDistances = true});
        PackGlobals();
        NewUpdateMusicView(kUpdateSoon);
    }
    return edit.end();
}
