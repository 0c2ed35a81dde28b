#include "app/setup/score/page_setup.h"

#include <algorithm>

#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/layout/passes/names.h"
#include "engine/records/rounding.h"
#include "engine/score/pages/pages.h"
#include "engine/score/pages/systems.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"
#include "engine/text/aligned_text.h"
#include "engine/text/staff_names.h"

namespace {

// How far the names stand out left of a system, at its own scale.
OVPU reach_of_names(bool abbreviated) {
    const ESCALING scaling;
    GState::CurGState.ResetOrvenaScaling(100);
    OVPU reach;
    for (const INSTUSED& slot : IULIST(kScoreStaves))
        if (ALIGNED_TEXT_BLOCK name; LoadStaffName(name, STAFFSPEC(slot.staff), 0, 0, abbreviated))
            reach = std::max(reach, -name.GetBoundRect().left);
    SSYSGROUP shown;
    shown.abbreviated = abbreviated;
    for (int16_t id = 0;
         NEWGROUP::SweepGroups(kScoreStaves, id) && shown.group.LoadNewGroup(kScoreStaves, id);) {
        const auto block = uint16_t(abbreviated ? shown.group.abbrevNameBlock : shown.group.fullNameBlock);
        const GROUPNAMEPOS place(shown);
        if (ALIGNED_TEXT_BLOCK name; block && shown.group.GetShowName() &&
                                     name.LoadAlignedTextBlock(block, place.x, 0, place.align, kAlignMiddle,
                                                               kFontGroupNames, ECOLOR_BLACK))
            reach = std::max(reach, -name.GetBoundRect().left);
    }
    return reach;
}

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
    int16_t index = GetIUSlotFromInst(kScoreStaves, staff);
    if (index == CountInstruments(kScoreStaves))
        uPageFormat.systemBottom = saturated<int16_t>(uPageFormat.systemBottom - room.value);
    for (INSTUSED below; below.Load(kScoreStaves, index); ++index) {
        below.separation -= room;
        below.Save(kScoreStaves, index, false);
    }
}

// A system keeps at least half of the page, however long the names are.
void IndentSystemsForNames() {
    constexpr OVPU kClearOfEdge = 116;  // 0.4 inch
    ERECT margins;
    first_page_of_format().GetMarginRect(margins);
    const OVPU leftmost = scaled(kClearOfEdge, 100, std::max<int16_t>(uPageFormat.pagePercent, 1));
    const auto indent = [&](int16_t& left, bool abbreviated) {
        const OVPU reach =
            scaled(reach_of_names(abbreviated), first_system_of_format().ComputeReduction(), 10000);
        const OVPU wanted = std::min(leftmost + reach - margins.left, (margins.right - margins.left) / 2);
        if (reach > 0) left = std::max(left, saturated<int16_t>(wanted.value));
    };
    indent(uPageFormat.firstSystemLeft, false);
    indent(uPageFormat.systemLeft, true);
    uPageFormat.firstSystemLeft = std::max(uPageFormat.firstSystemLeft, uPageFormat.systemLeft);
}

void ShrinkSystemsToFitOne() {
    const SSPEC system = first_system_of_format();
    const OVPU room = first_page_of_format().GetLayoutSpace() + OVPU(system.topMargin);
    const OVPU height = -system.GetSystemHeight(false);
    if (height > room && room > 0)
        uPageFormat.systemPercent =
            int16_t(std::max(scaled(uPageFormat.systemPercent, room.value, height.value), 1));
}
