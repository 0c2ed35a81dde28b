#include "engine/score/staves/staff_slots.h"

#include <gmock/gmock.h>

#include <vector>

#include "engine/score/pages/systems.h"
#include "support/score_text.h"

namespace {

using testing::ElementsAre;

constexpr char kThreeStaves[] = "4/4 C\ntreble:\ntreble:\nbass:";

INSTUSED slot_of(int16_t staff, int separation = 0, IU_TRACK_TYPE track = kStaffTrack) {
    INSTUSED slot;
    slot.staff = staff;
    slot.separation = OVPU(separation);
    slot.SetIUTrackType(track);
    return slot;
}
std::vector<int> staves(uint16_t list) {
    std::vector<int> all;
    for (const INSTUSED& slot : IULIST(list)) all.push_back(slot.staff);
    return all;
}
std::vector<int> heights(uint16_t list) {
    std::vector<int> all;
    for (const INSTUSED& slot : IULIST(list)) all.push_back(slot.separation.value);
    return all;
}

TEST(StaffSlots, TheStudioViewKeepsTheStavesOfTheScoreBelowItsOwn) {
    const support::Score score(kThreeStaves);
    INSTUSED::DuplicateIULISTForStudio(kScoreStaves);
    EXPECT_THAT(staves(kStudioStaves), ElementsAre(kTapTempoStaff, 1, 2, 3));
    InsertIU(kStudioStaves, 2, slot_of(9, 0, kAudioTrack));
    EXPECT_THAT(staves(kStudioStaves), ElementsAre(kTapTempoStaff, 9, 1, 2, 3));
    EXPECT_EQ(GetTopSlot(kStudioStaves), 3);

    EXPECT_EQ(AppendIU(kScoreStaves, 0, slot_of(5, -2000)), 4);
    EXPECT_EQ(InsertIU(kScoreStaves, 2, slot_of(6, -300)), 2);
    EXPECT_TRUE(DeleteIUSlot(kScoreStaves, 3, false));
    EXPECT_THAT(staves(kScoreStaves), ElementsAre(1, 6, 3, 5));
    EXPECT_THAT(staves(kStudioStaves), ElementsAre(kTapTempoStaff, 9, 1, 6, 3, 5));
    EXPECT_THAT(heights(kStudioStaves), ElementsAre(0, -316, -736, -1156, -1576, -1996));

    // From the studio's side.
    EXPECT_TRUE(DeleteIUSlot(kStudioStaves, 4, true));
    slot_of(7).Save(kStudioStaves, 4, true);
    EXPECT_THAT(staves(kScoreStaves), ElementsAre(1, 3, 7));
    EXPECT_THAT(staves(kStudioStaves), ElementsAre(kTapTempoStaff, 9, 1, 3, 7));

    // A new order changes places, not distances.
    const std::vector<int> places = heights(kScoreStaves);
    IULIST studio(kStudioStaves);
    std::swap(studio[2], studio[4]);
    studio.Save(kStudioStaves, true);
    EXPECT_THAT(staves(kScoreStaves), ElementsAre(7, 3, 1));
    EXPECT_EQ(heights(kScoreStaves), places);
    EXPECT_FALSE(INSTUSED::Delete(kScoreStaves, -1, true));
    EXPECT_EQ(ConvertIUSlot(1, kScoreStaves, kStudioStaves), 3);
}

TEST(StaffSlots, GapsCloseAndHeightsCountFromTheTopStaff) {
    const support::Score score(kThreeStaves);
    IULIST list;
    for (const int separation : {0, 40, -600}) list.AddItem(slot_of(int16_t(list.count() + 1), separation));
    list.Save(kScoreStaves, false);
    EXPECT_EQ(list.ResetSeparValues(0), 40);
    EXPECT_THAT(
        (std::vector<int>{list[0].separation.value, list[1].separation.value, list[2].separation.value}),
        ElementsAre(-40, 0, -640));
    EXPECT_TRUE(list.SortSepar());
    list.Save(kScoreStaves, false);
    EXPECT_EQ(ssys_spot(kScoreStaves, -69), 1);
    EXPECT_EQ(ssys_spot(kScoreStaves, -68), 2) << "the upper one of two";
    EXPECT_TRUE(DeleteIUSlot(kScoreStaves, 1, true));
    EXPECT_THAT(staves(kScoreStaves), ElementsAre(1, 3));
    EXPECT_THAT(heights(kScoreStaves), ElementsAre(0, -600));
}

TEST(StaffSlots, ASystemCanHaveAListOfItsOwn) {
    const support::Score score(kThreeStaves);
    SSPEC system;
    system.Save(3);
    slot_of(2, -100).Save(3, -1, false);
    EXPECT_EQ(GetIUListOfSystem(3, kScoreStaves), kScoreStaves);
    system.systemFlags |= kSystemHasOwnStaves;
    system.Save(3);
    EXPECT_EQ(GetIUListOfSystem(3, kScoreStaves), 3);
    EXPECT_EQ(GetStaffSystemBottom(kScoreStaves, 3, false), -100);
    EXPECT_EQ(GetIUListOfSystem(kScrollSystem, kScoreStaves), kScoreStaves);
    DeleteIUList(3, true);
    EXPECT_EQ(GetIUListOfSystem(3, kScoreStaves), kScoreStaves);
}

}  // namespace
