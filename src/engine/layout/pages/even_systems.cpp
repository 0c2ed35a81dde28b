#include "engine/layout/pages/even_systems.h"

#include <algorithm>

#include "engine/layout/pages/page_layout.h"
#include "engine/layout/pages/page_resetting.h"
#include "engine/layout/update.h"
#include "engine/records/page_format.h"
#include "engine/records/rounding.h"
#include "engine/score/pages/pages.h"
#include "engine/score/pages/systems.h"
#include "engine/store/undo/edits.h"
#include "platform/texts.h"
#include "texts/3000-page-edits.h"

namespace {

constexpr OVPU kSlack = 2;  // below the last system, so that it stays on its page
constexpr OVPU kNarrowingStep = 10;

void set_gap_above(SSPEC& system, OVPU gap) {
    system.distanceBetweenSystems = saturated<int16_t>(-gap.value);
    system.Save();
}

void spread(std::vector<SSPEC>& systems, OVPU free) {
    if (free < 0) free -= OVPU(int(systems.size()) - 1);
    for (size_t i = 1; i < systems.size(); ++i) set_gap_above(systems[i], EvenGap(free, i, systems.size()));
}

void set_usual_gaps(std::vector<SSPEC>& systems, OVPU free) {
    OVPU gap(-GetCurrentPageFormat().systemDistance);
    while (gap * int(systems.size()) > free) gap -= kNarrowingStep;
    for (size_t i = 1; i < systems.size(); ++i) set_gap_above(systems[i], gap);
}

void space_page(int16_t page, const EvenSpacing& how) {
    std::vector<SSPEC> systems = SystemsOfPage(page);
    if (systems.empty()) return;
    // It counts only once other music has brought the system below another one.
    if (systems[0].systemNumber > 1) set_gap_above(systems[0], OVPU(-GetCurrentPageFormat().systemDistance));
    const OVPU room = PAGESPEC(page).GetLayoutSpace();
    OVPU free = room;
    for (const SSPEC& system : systems) free += system.GetSystemHeight(true);
    // Where another one has room, the music has ended, and isn't pulled apart unless somebody asks for it.
    const OVPU another(-systems.back().GetSystemHeight(true).value);
    if (how.fullness == 0 || free < std::min(scaled(room, 100 - how.fullness, 100), another))
        spread(systems, free);
    else if (how.resetDistances)
        set_usual_gaps(systems, free);
}

template <class Visit>
void each_page(const EvenSpacing& how, Visit visit) {
    const int last = std::min(how.lastPage, CountPages());
    for (int page = std::max<int>(how.firstPage, 1); page <= last; ++page) visit(int16_t(page));
}

std::vector<std::vector<int16_t>> distances_on_pages() {
    std::vector<std::vector<int16_t>> pages;
    each_page({}, [&](int16_t page) {
        std::vector<int16_t>& distances = pages.emplace_back();
        for (const SSPEC& system : SystemsOfPage(page)) distances.push_back(system.distanceBetweenSystems);
    });
    return pages;
}

}  // namespace

OVPU EvenGap(OVPU free, size_t system, size_t count) {
    const OVPU gap(free.value / int(count - 1));
    return system == count - 1 ? gap - kSlack : gap;
}

bool StandEvenly(std::span<const SSPEC> systems) {
    for (size_t i = 2; i < systems.size(); ++i)
        if (std::abs(systems[i].distanceBetweenSystems - systems[1].distanceBetweenSystems) > kSlack.value)
            return false;
    return true;
}

bool SpaceSystemsEvenly(const EvenSpacing& how) {
    Edit edit(kUndoSpaceSystems);
    Force_UpdateLayout(false);
    if (how.resetDistances) {
        each_page(how, [&](int16_t page) {
            std::vector<SSPEC> systems = SystemsOfPage(page);
            // A page before these isn't spaced: the first system would come close below those there.
            const bool stays = page == how.firstPage && page > 1;
            for (size_t i = stays; i < systems.size(); ++i) set_gap_above(systems[i], 0);
        });
        Force_UpdateLayout(true);
    }
    each_page(how, [&](int16_t page) { space_page(page, how); });
    Force_UpdateLayout(true);
    return edit.end();
}

ChangedPages::ChangedPages() : distances_(distances_on_pages()) {}

void ChangedPages::space_evenly() const {
    const auto now = distances_on_pages();
    EvenSpacing how{.firstPage = INT16_MAX, .lastPage = 0, .resetDistances = true};
    for (size_t i = 0; i < now.size(); ++i) {
        if (i < distances_.size() && now[i] == distances_[i]) continue;
        how.lastPage = int16_t(i + 1);
        how.firstPage = std::min(how.firstPage, how.lastPage);
    }
    if (how.lastPage) SpaceSystemsEvenly(how);
}
