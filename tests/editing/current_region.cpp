#include "app/editing/current_region.h"

#include <gmock/gmock.h>

#include "app/editing/notes/whole_entries.h"
#include "editing/edited_score.h"
#include "engine/layout/update.h"
#include "engine/score/measures/own_key_and_metre.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/regions.h"
#include "engine/score/time/time_signature.h"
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

// The second staff has a metre of its own.
TEST(WholeEntries, SoundAtAPointOfAnyStaff) {
    const support::Score score("4/4 |\npickup 1024\ntreble: 4c5 | 2d5 2e5\nbass: 4c3 | 2d3");
    STAFFSPEC staff(2);
    staff.staffOptions |= kStaffHasOwnMetre;
    staff.SaveStaffSpec(2);
    FLOATS own;
    own.flags = kHasOwnMetre;
    own.SetTimeSig(TIMESIG::of(2, kQuarterNote));
    for (const int16_t measure : {1, 2}) own.Save(2, measure);

    const struct {
        int16_t slot, measure;
        int at, from, to;
    } cases[] = {{1, 1, 3500, 3072, kEnd}, {1, 2, 100, 0, 2047}, {2, 2, 100, 0, kEnd}, {2, 1, 0, 3072, kEnd}};
    for (const auto& [slot, measure, at, from, to] : cases)
        EXPECT_EQ(EntryAt(region(slot, slot, measure, at, measure, at).start),
                  region(slot, slot, measure, from, measure, to))
            << slot << '/' << measure;
}

}  // namespace
