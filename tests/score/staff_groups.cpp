#include <gtest/gtest.h>

#include "engine/score/staves/group_barlines.h"
#include "engine/score/staves/staff_slots.h"
#include "support/score_text.h"

namespace {

void group(int16_t first, int16_t last, NEWGROUP_BARSTYLE style, Barline own = kNoBarline) {
    NEWGROUP record;
    record.firstStaff = first;
    record.lastStaff = last;
    record.SetBarlineStyle(style);
    record.SetIndependentBarline(own != kNoBarline);
    record.set_barline(own);
    record.SaveNewGroup(kScoreStaves, NEWGROUP::GetNewGroupID(kScoreStaves));
}
// "|" on staves and ":" in gaps where barlines are; staves with a kind of their own have its number.
std::string barlines() {
    const GroupBarlines groups(kScoreStaves);
    std::string text;
    const int16_t last = CountInstruments(kScoreStaves);
    for (int16_t slot = 1; slot <= last; ++slot) {
        const NEWGROUP* own = groups.own_kind(slot);
        text += !groups.stand_on_staff(slot) ? "." : own ? std::to_string(own->barline()) : "|";
        if (slot < last) text += groups.cross_gap(slot) ? ":" : " ";
    }
    return text;
}

TEST(StaffGroups, NestedOnesShareTheBarlines) {
    const support::Score score("4/4 C\ntreble:\ntreble:\ntreble:\ntreble:\nbass:");
    EXPECT_EQ(barlines(), "| | | | |");
    group(1, 5, kBarlinesOnStaves);
    group(5, 4, kBarlinesThroughGaps);
    EXPECT_EQ(barlines(), "| | | |:|") << "a piano among others";
    group(1, 2, kBarlinesOnlyInGaps);
    EXPECT_EQ(barlines(), ".:. | |:|");
    group(3, 5, kBarlinesOnStaves, kDashedBarline);
    EXPECT_EQ(barlines(), ".:. 3 3:3");
    group(7, 8, kBarlinesThroughGaps, kFinalBarline);
    EXPECT_EQ(barlines(), ".:. 3 3:3") << "its staves aren't there";
}

TEST(StaffGroups, ShrinkInwardsWhicheverEndIsStoredFirst) {
    const support::Score score("4/4 C\ntreble:\ntreble:\ntreble:\ntreble:\nbass:");
    group(2, 4, kBarlinesThroughGaps);
    group(4, 2, kBarlinesThroughGaps);
    STAFFSPEC_BASE::DeleteStaffSpecAndCompanionRecords(2);
    EXPECT_EQ(barlines(), "| |:| |");
}

}  // namespace
