#include "app/editing/current_region.h"

#include <gmock/gmock.h>

#include "engine/layout/update.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/regions.h"
#include "engine/store/parts/part_definition.h"
#include "support/score_text.h"

namespace {

TEST(CurrentRegion, KeepsItsStavesInAnotherPart) {
    const support::Score score("4/4 | |\ntreble: 1c5\ntreble: 1d5\nbass: 1c3");
    KCPartDefinition().SavePartDefinition(1);
    {
        const StCurrentPart part(1);
        for (const int16_t staff : {1, 3})
            INSTUSED{.staff = staff, .separation = 0}.Save(kScoreStaves, -1, false);
        SetCurrentRegion(MakeStackRegion(kScoreStaves, 2, 3));
    }
    DoUpdateLayout(false, false, false);
    EXPECT_EQ(GetCurrentRegionPartID(), 1);
    EXPECT_EQ(GetCurrentRegion(true).end.slot, 2);
    EXPECT_EQ(GetCurrentRegion(false), MakeStackRegion(kScoreStaves, 2, 3));
    EXPECT_THAT(GetCurrentRegionRuns(),
                testing::ElementsAre(MakeRegion(kScoreStaves, 1, 2, 0, 1, 3, kMeasureEnd),
                                     MakeRegion(kScoreStaves, 3, 2, 0, 3, 3, kMeasureEnd)));

    const auto in_part = [](int16_t first, int16_t last) {
        SetCurrentRegion(MakeRegion(kScoreStaves, first, 1, 0, last, 1, 1023));
        const StCurrentPart part(1);
        return RegionStaves(GetCurrentRegion(false));
    };
    EXPECT_THAT(in_part(2, 3), testing::ElementsAre(3));
    EXPECT_THAT(in_part(2, 2), testing::IsEmpty());
    ClearCurrentRegion();
}

}  // namespace
