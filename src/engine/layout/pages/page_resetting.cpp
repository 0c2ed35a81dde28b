#include "engine/layout/pages/page_resetting.h"

#include "engine/layout/pages/page_layout.h"
#include "engine/records/bits.h"
#include "engine/records/page_format.h"
#include "engine/records/tags.h"
#include "engine/score/pages/pages.h"
#include "engine/score/pages/systems.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/tables/details.h"

namespace {

int first_system_behind(int16_t page) {
    PAGESPEC record;
    while (page < INT16_MAX && record.LoadPageSpec(++page))
        if (record.firstSystem > 0) return record.firstSystem;
    return INT16_MAX;
}

void reset_system(SSPEC& system, const PAGEFORMAT& format) {
    const int16_t number = system.systemNumber;
    if (system.systemFlags & kSystemHasStaffSizes) SweepDeleteDetails(kStaffSizeTag, uint16_t(number), 0);
    UnOptimizeStaves(number, number);
    system.InitToDefault(number, 0, 0, format);
    system.Save();
}

}  // namespace

std::vector<SSPEC> SystemsOfPage(int16_t page) {
    std::vector<SSPEC> systems;
    const int end = first_system_behind(page);
    SSPEC system;
    for (int16_t number = PAGESPEC(page).firstSystem; number < end && system.Load(number); ++number)
        systems.push_back(system);
    return systems;
}

void RedefinePages(PageSides sides, int16_t first, int16_t last, bool forget_systems) {
    const PAGEFORMAT format = GetCurrentPageFormat();
    PAGESPEC record;
    for (int page = first; page <= last && record.LoadPageSpec(int16_t(page)); ++page) {
        if (sides == (page % 2 ? PageSides::kLeft : PageSides::kRight)) continue;
        for (SSPEC& system : SystemsOfPage(int16_t(page))) reset_system(system, format);
        const bool forgets = forget_systems && record.firstSystem != kPageWithoutMusic;
        record.InitToDefault(int16_t(page), forgets ? int16_t(0) : record.firstSystem, format);
        record.SavePageSpec(int16_t(page));
    }
}

void UnOptimizeStaves(int16_t first, int16_t last) {
    SSPEC system;
    for (int number = first; number <= (last ? last : INT16_MAX) && system.Load(int16_t(number)); ++number) {
        if (!(system.systemFlags & kSystemHasOwnStaves)) continue;
        set_bits(system.systemFlags, kSystemHasOwnStaves, false);
        system.Save();
        DeleteIUList(uint16_t(number), true);
    }
}

void DoCreateBlankPage(int16_t page) {
    PAGESPEC record;
    record.InitToDefault(page, kPageWithoutMusic, GetCurrentPageFormat());
    record.SavePageSpec(page);
}
