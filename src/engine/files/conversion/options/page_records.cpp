#include <algorithm>
#include <cstring>

#include "engine/files/conversion/options/page_steps.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/score/attached/ossias.h"
#include "engine/score/pages/pages.h"
#include "engine/score/pages/systems.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"

// Pages, systems, and the ossias of pages.

namespace {

struct OldPage {
    int32_t height, width;
    int16_t first_system;
    uint16_t flags;
};
struct OldPageMargins {
    int16_t top, left, bottom, right;
    int16_t reserved[2];
};
struct OldPagePercent {
    int16_t percent, reserved[4];
    uint16_t flags;
};

constexpr uint16_t kPageFlag = 0x0001;  // came to an end with release 12

}  // namespace

// A page had its margins and its size in records of their own.
void ConvertPageSpec(Conversion&) {
    constexpr int16_t kMarginsTag = 262, kPercentTag = 263;
    constexpr uint16_t kOldPageFlag = 0x0200, kHasOwnPercent = 0x0800, kOwnPercentCounts = 0x4000;
    for (eOtherKey key; key.SweepOthers(kPageTag); key.inci = kAfterLastInci) {
        OldPage old;
        LoadOther(kPageTag, key.cmper, 0, &old);
        PAGESPEC page;
        page.pageHeight = old.height;
        page.pageWidth = old.width;
        page.firstSystem = old.first_system;
        page.pagePercent = 100;
        set_bits(page.pageFlags, kPageFlag, (old.flags & kOldPageFlag) != 0);

        OldPagePercent own;
        if (!(old.flags & kHasOwnPercent)) {
            page.pageFlags |= kPageIsScaled;
        } else if (LoadOther(kPercentTag, key.cmper, 0, &own) && own.percent) {
            page.pagePercent = own.percent;
            set_bits(page.pageFlags, kPageIsScaled, (own.flags & kOwnPercentCounts) != 0);
        }
        OldPageMargins margins;
        LoadOther(kMarginsTag, key.cmper, 0, &margins);
        page.topMargin = margins.top;
        page.leftMargin = margins.left;
        page.bottomMargin = margins.bottom;
        page.rightMargin = margins.right;
        SaveArrayToOthers(kPageTag, key.cmper, 0, &page, sizeof page);
    }
    SweepDeleteOthers(kMarginsTag);
    SweepDeleteOthers(kPercentTag);
}

void ConvertPageSpec_TmxR12a38(Conversion&) {
    for (eOtherKey key; key.SweepOthers(kPageTag); key.inci = kAfterLastInci) {
        OldPage page;
        LoadOther(kPageTag, key.cmper, 0, &page);
        set_bits(page.flags, kPageFlag, false);
        SaveOther(kPageTag, key.cmper, 0, &page);
    }
}

// The room above the top staff lay in the list of staves; now it belongs to the system. What was the system's
// top margin is its distance from the one above.
void ConvertPageLayout_TmxR6(Conversion&) {
    struct OldSystem {
        int16_t top_margin, margins[3], start_measure;
        uint16_t flags;
        int16_t end_measure, stretch[2], percent, distance, reserved;
    };
    constexpr uint16_t kFirstSystem = 1;
    const OVPU above_score = IULIST(kScoreStaves).GetTopStaffSepar();
    for (eOtherKey key; key.SweepOthers(kSystemTag); key.inci = kAfterLastInci) {
        OldSystem system;
        LoadArrayFromOthers(kSystemTag, key.cmper, 0, &system, sizeof system);
        OVPU above = system.flags & kSystemHasOwnStaves ? IULIST(key.cmper).GetTopStaffSepar() : above_score;
        if (system.flags & kSystemIsScaled) above = scaled(above, system.percent, 100);
        if (key.cmper == kFirstSystem) {
            system.top_margin = saturated<int16_t>(system.top_margin + above.value);
            system.distance = 0;
        } else {
            system.distance = system.top_margin;
            system.top_margin = saturated<int16_t>(above.value);
        }
        SaveArrayToOthers(kSystemTag, key.cmper, 0, &system, sizeof system, false);
    }
    for (uint16_t list = 0xFFFF; INSTUSED::Sweep(list);) {
        IULIST staves(list);
        staves.ResetSeparValues(0);
        staves.Save(list, false);
    }
}

// Places were 32-bit numbers.
void ConvertPageOssiaAssign_TmxR12b11(Conversion&) {
#pragma pack(push, 2)
    struct OldAssignment {
        uint16_t ossia;
        int32_t vert, horz;
        int16_t width;
    };
#pragma pack(pop)
    for (eOtherKey key; key.SweepOthers(kPageOssiaTag);) {
        OldAssignment old;
        LoadOther(key, &old);
        const PageOssiaAssign ossia{old.ossia, saturated<int16_t>(old.vert), saturated<int16_t>(old.horz),
                                    old.width};
        SaveOther(key.tag, key.cmper, key.inci, &ossia);
    }
}
