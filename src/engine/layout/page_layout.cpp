#include "engine/layout/page_layout.h"

#include <algorithm>

#include "engine/graphics/scaling.h"
#include "engine/layout/leads.h"
#include "engine/reports/drawn_system.h"
#include "engine/score/measure.h"
#include "engine/score/pages.h"
#include "engine/score/systems.h"
#include "engine/store/option_variables.h"

namespace {

constexpr int32_t kWhole = 10000;  // 100 %, in hundredths of a percent
constexpr double kMostRoom = 1.3;  // of a last system: wider ones aren't stretched to the margin

OVPU room_of(const SSPEC& system, const PAGESPEC& page) {
    ERECT margins;
    page.GetMarginRect(margins);
    const OVPU width = margins.right - margins.left - OVPU(system.leftMargin) + OVPU(system.rightMargin);
    return OVPU(scaled(width.value, kWhole, std::max(system.ComputeReduction(), 1)));
}

// As many measures as fit at their own width, stretched to fill the line.
void fill_system(SSPEC& record, uint16_t list, const PAGESPEC& page) {
    SSYSTRACKER tracker;
    tracker.staffList = list;
    tracker.firstMeasure = record.startMeasure;
    SSYSINFO system(tracker, nullptr);
    LoadStaves(system);

    const OVPU room = room_of(record, page);
    OVPU leads = GetTailWidth(system, int16_t(record.startMeasure + 1)), music;
    int16_t m = record.startMeasure;
    for (; m <= CountMeasures(); ++m) {
        const OVPU lead = GetLeadWidth(system, m, m == record.startMeasure);
        const OVPU width(MSPEC(m).width);
        if (m > record.startMeasure && leads + lead + music + width > room) break;
        leads += lead, music += width;
    }
    record.endMeasure = m;
    const bool ends_piece = m > CountMeasures();
    const OVPU space = std::max(room - leads, OVPU(1));
    const bool loose = ends_piece && space.value > music.value * kMostRoom;
    record.SetHorzStretch(loose ? kWhole : scaled(space.value, kWhole, std::max(music.value, 1)));
}

}  // namespace

void LoadStaves(SSYSINFO& system) {
    const IULIST slots(system.tracker.staffList);
    for (int32_t i = 0; i < slots.count(); ++i) {
        IMTSTAFFINFO staff;
        staff.record = slots[i];
        staff.definition.LoadStaffSpec(staff.record.staff, system.tracker.firstMeasure, 0);
        staff.slot = int16_t(i + 1);
        staff.hidden = staff.definition.has(kStaffIsHidden);
        system.AddStaff(staff);
    }
}

void EnsureLayout(uint16_t list, int16_t last_page) {
    if (PAGESPEC::ExistPageSpec(last_page)) return;
    const ESCALING scaling(100);
    int16_t system = 1, measure = 1;
    for (int16_t number = 1; number <= last_page && measure <= CountMeasures(); ++number) {
        PAGESPEC page;
        page.InitToDefault(number, system, uPageFormat);
        page.SavePageSpec(number);
        OVPU left = page.GetLayoutSpace();
        for (bool first = true; measure <= CountMeasures(); first = false, ++system) {
            SSPEC record;
            record.InitToDefault(system, measure, 0, uPageFormat);
            const OVPU height =
                -record.GetSystemHeight(true) - OVPU(first ? 0 : record.distanceBetweenSystems);
            if (!first && height > left) break;
            left -= height;
            fill_system(record, list, page);
            record.Save();
            measure = record.endMeasure;
        }
    }
}

OVPU GetSystemTop(int16_t page, int16_t system) {
    const PAGESPEC record(page);
    ERECT margins;
    record.GetMarginRect(margins);
    OVPU top = margins.top;
    for (int16_t s = record.firstSystem; s <= system; ++s) {
        const SSPEC here(s);
        if (s > record.firstSystem)
            top += SSPEC(int16_t(s - 1)).GetSystemHeight(false) + OVPU(here.distanceBetweenSystems);
        top += OVPU(here.topMargin);
    }
    return top;
}
