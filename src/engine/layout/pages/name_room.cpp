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

namespace {

NameIndents indents_for_names(const PAGEFORMAT& format, uint16_t list) {
    constexpr OVPU kClearOfEdge = 116;  // 0.4 inch
    PAGESPEC page;
    page.InitToDefault(1, 1, format);
    SSPEC system;
    system.InitToDefault(1, 1, 2, format);
    ERECT margins;
    page.GetMarginRect(margins);
    const OVPU leftmost = scaled(kClearOfEdge, 100, std::max<int16_t>(format.pagePercent, 1));
    const auto indent = [&](bool abbreviated) {
        const OVPU reach = scaled(ReachOfNames(list, abbreviated), system.ComputeReduction(), 10000);
        const OVPU wanted = std::min(leftmost + reach - margins.left, (margins.right - margins.left) / 2);
        return reach > 0 ? saturated<int16_t>(wanted.value) : NameIndents().others;
    };
    const int16_t others = indent(true);
    return {std::max(indent(false), others), others};
}

}  // namespace

void IndentSystemsForNames(PAGEFORMAT& format, uint16_t list) {
    const NameIndents names = indents_for_names(format, list);
    format.systemLeft = std::max(format.systemLeft, names.others);
    format.firstSystemLeft = std::max({format.firstSystemLeft, names.first, format.systemLeft});
}

NameRoom::NameRoom() : before_(indents_for_names(uPageFormat, kScoreStaves)) {}

void NameRoom::follow() const {
    const NameIndents now = indents_for_names(uPageFormat, kScoreStaves);
    const PAGEFORMAT& usual = ExtractPartsInfo.pageFormat;  // no name moves these
    const auto moved = [&](int16_t left, int16_t NameIndents::*indent, int16_t without) {
        return std::max(left == before_.*indent ? std::min(left, without) : left, now.*indent);
    };
    const auto first = [&](int16_t left) { return moved(left, &NameIndents::first, usual.firstSystemLeft); };
    const auto other = [&](int16_t left) { return moved(left, &NameIndents::others, usual.systemLeft); };

    PAGEFORMAT format = uPageFormat;
    format.firstSystemLeft = first(format.firstSystemLeft), format.systemLeft = other(format.systemLeft);
    if (format == uPageFormat) return;
    uPageFormat = format;
    PackGlobals();
    for (int16_t number = 0; SSPEC::Sweep(number);) {
        SSPEC system(number);
        const int16_t left = number == 1 ? first(system.leftMargin) : other(system.leftMargin);
        if (left == system.leftMargin) continue;
        system.leftMargin = left;
        system.Save();
    }
}
