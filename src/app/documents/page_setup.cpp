#include "app/documents/page_setup.h"

#include <algorithm>

#include "engine/records/rounding.h"
#include "engine/score/pages/pages.h"
#include "engine/score/pages/systems.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"
#include "engine/text/staff_names.h"

namespace {

// A new one of the score's format.
SSPEC first_system_of_format() {
    SSPEC system;
    system.InitToDefault(1, 1, 2, uPageFormat);
    return system;
}

PAGESPEC first_page_of_format() {
    PAGESPEC page;
    page.InitToDefault(1, 1, uPageFormat);
    return page;
}

}  // namespace

void SetupPageLayout(PAGEFORMAT& format, const PageSize& size, bool one_instrument) {
    format.pageWidth = size.width.value, format.pageHeight = size.height.value;
    format.leftPage = format.rightPage = {int16_t(size.top),
                                          int16_t(one_instrument ? size.single_instrument_left : size.left),
                                          int16_t(size.bottom), int16_t(size.right)};
    format.firstPageTop = format.leftPage.top;
    format.facingPages = false;
}

void AddRoomBelowStaff(int16_t staff, OVPU room) {
    const int16_t slot = GetIUSlotFromInst(kScoreStaves, staff);
    if (slot == CountInstruments(kScoreStaves))
        uPageFormat.systemBottom = saturated<int16_t>(uPageFormat.systemBottom - room.value);
    MoveSlotsBelow(kScoreStaves, slot, room);
}

void ShrinkSystemsToFitOne() {
    const SSPEC system = first_system_of_format();
    const OVPU room = first_page_of_format().GetLayoutSpace() + OVPU(system.topMargin);
    const OVPU height = -system.GetSystemHeight(false);
    if (height > room && room > 0)
        uPageFormat.systemPercent =
            int16_t(std::max(scaled(uPageFormat.systemPercent, room.value, height.value), 1));
}
