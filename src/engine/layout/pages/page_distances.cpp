#include "engine/layout/pages/page_distances.h"

#include "engine/layout/pages/even_systems.h"
#include "engine/layout/pages/page_resetting.h"
#include "engine/score/pages/pages.h"
#include "engine/score/pages/systems.h"

PageDistances::PageDistances(int16_t usual) : usual_(usual) {
    for (int16_t number = 0; PAGESPEC::SweepPageSpec(number);) {
        Page& page = pages_[number];
        page.systems = SystemsOfPage(number);
        page.isEven = StandEvenly(page.systems);
        for (size_t i = 1; i < page.systems.size(); ++i) {
            const auto system = size_t(page.systems[i].systemNumber);
            if (page_of_.size() <= system) page_of_.resize(system + 1);
            page_of_[system] = number;
        }
    }
}

int16_t PageDistances::page_of(const SSPEC& system) const {
    const auto number = size_t(system.systemNumber);
    return number < page_of_.size() ? page_of_[number] : int16_t(0);
}

// One that began a page has the usual distance, unless it was moved there.
bool PageDistances::is_moved(const SSPEC& system) const {
    const int16_t page = page_of(system);
    return page ? !pages_.at(page).isEven : system.distanceBetweenSystems != usual_;
}

bool PageDistances::held(int16_t number, int16_t measure) const {
    const auto found = pages_.find(number);
    if (found == pages_.end() || !found->second.isEven || found->second.systems.empty()) return false;
    const std::vector<SSPEC>& systems = found->second.systems;
    if (measure >= systems.back().endMeasure) return false;
    OVPU room = PAGESPEC(number).GetLayoutSpace();
    for (const SSPEC& system : systems) room += system.GetSystemHeight(true);
    for (size_t i = 1; i < systems.size(); ++i) room += OVPU(systems[i].distanceBetweenSystems);
    return room >= 0;
}
