#include "engine/layout/pages/name_room.h"

#include <algorithm>

#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/layout/passes/names.h"
#include "engine/records/page_format.h"
#include "engine/score/pages/pages.h"
#include "engine/score/pages/systems.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/text/aligned_text.h"
#include "engine/text/staff_names.h"

OVPU ReachOfNames(uint16_t list, bool abbreviated) {
    const ESCALING scaling;
    GState::CurGState.ResetOrvenaScaling(100);
    OVPU reach;
    for (const INSTUSED& slot : IULIST(list))
        if (ALIGNED_TEXT_BLOCK name; LoadStaffName(name, STAFFSPEC(slot.staff), 0, 0, abbreviated))
            reach = std::max(reach, -name.GetBoundRect().left);
    SSYSGROUP shown;
    shown.abbreviated = abbreviated;
    for (int16_t id = 0; NEWGROUP::SweepGroups(list, id) && shown.group.LoadNewGroup(list, id);) {
        const auto block = uint16_t(abbreviated ? shown.group.abbrevNameBlock : shown.group.fullNameBlock);
        const GROUPNAMEPOS place(shown);
        if (ALIGNED_TEXT_BLOCK name; block && shown.group.GetShowName() &&
                                     name.LoadAlignedTextBlock(block, place.x, 0, place.align, kAlignMiddle,
                                                               kFontGroupNames, ECOLOR_BLACK))
            reach = std::max(reach, -name.GetBoundRect().left);
    }
    return reach;
}

void IndentSystemsForNames(PAGEFORMAT& format, uint16_t list) {
    constexpr OVPU kClearOfEdge = 116;  // 0.4 inch
    PAGESPEC page;
    page.InitToDefault(1, 1, format);
    SSPEC system;
    system.InitToDefault(1, 1, 2, format);
    ERECT margins;
    page.GetMarginRect(margins);
    const OVPU leftmost = scaled(kClearOfEdge, 100, std::max<int16_t>(format.pagePercent, 1));
    const auto indent = [&](int16_t& left, bool abbreviated) {
        const OVPU reach = scaled(ReachOfNames(list, abbreviated), system.ComputeReduction(), 10000);
        const OVPU wanted = std::min(leftmost + reach - margins.left, (margins.right - margins.left) / 2);
        if (reach > 0) left = std::max(left, saturated<int16_t>(wanted.value));
    };
    indent(format.firstSystemLeft, false);
    indent(format.systemLeft, true);
    format.firstSystemLeft = std::max(format.firstSystemLeft, format.systemLeft);
}

void MakeRoomForNames() {
    PAGEFORMAT format = uPageFormat;
    IndentSystemsForNames(format, kScoreStaves);
    if (format == uPageFormat) return;
    uPageFormat = format;
    PackGlobals();
    SSPEC system;
    for (int number = 1; number <= INT16_MAX && system.Load(int16_t(number)); ++number) {
        const int16_t left = number == 1 ? format.firstSystemLeft : format.systemLeft;
        if (system.leftMargin >= left) continue;
        system.leftMargin = left;
        system.Save();
    }
}
