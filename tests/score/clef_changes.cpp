#include "engine/score/pitch/clef_changes.h"

#include <gtest/gtest.h>

#include "engine/records/staff_lists.h"
#include "engine/records/tags.h"
#include "engine/score/frames/cells.h"
#include "engine/score/time/regions.h"
#include "engine/store/tables/others.h"
#include "support/records.h"
#include "support/score_text.h"

namespace {

constexpr int16_t kAlto = 1;

constexpr char kTwoStaves[] =
    "4/4 C | | | |\n"
    "treble: 2c4 2c4 | 2c4 2c4 | 2c4 bass 2c4 | 1c4 | 1c4\n"
    "treble: 1c4 | | 1c4 | 1c4 | bass 1c4";

// The clef in force on each half note: treble, alto or bass.
std::string clefs_of(int16_t staff) {
    std::string clefs;
    for (int16_t measure = 1; measure <= 5; ++measure) {
        for (const ODU time : {ODU(0), ODU(2048)}) clefs += "ta.b"[GetCurrentClef(staff, measure, time)];
        clefs += ' ';
    }
    return clefs;
}

TEST(ClefChanges, ReachAsFarAsTheyAreToldOnEveryStaff) {
    const struct {
        CLEFRANGE range;
        int16_t first;
        ODU from;
        int16_t last;
        ODU to;
        const char *upper, *lower;
        int16_t stop;
    } cases[] = {
        {kClefInRegion, 1, 0, 1, kMeasureEnd, "aa tt tb bb bb ", "aa tt tt tt bb ", 1},
        {kClefInRegion, 2, 2048, 4, 2047, "tt ta aa ab bb ", "tt ta aa at bb ", 2},
        {kClefInRegion, 3, 0, 3, 2047, "tt tt ab bb bb ", "tt tt at tt bb ", 3},
        {kClefToNextChange, 1, 2048, 1, kMeasureEnd, "ta aa ab bb bb ", "ta aa aa aa bb ", 5},
        {kClefToEnd, 2, 0, 2, kMeasureEnd, "tt aa aa aa aa ", "tt aa aa aa aa ", 6},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.upper);
        const support::Score score(kTwoStaves);
        const TMXREGION region = MakeRegion(kScoreStaves, 1, c.first, c.from, 2, c.last, c.to);
        EXPECT_EQ(CreateClefChange(region, c.range, {.clef = kAlto}), c.stop);
        EXPECT_EQ(clefs_of(1), c.upper);
        EXPECT_EQ(clefs_of(2), c.lower);
        EXPECT_EQ(support::lost_records(), "");
    }
}

TEST(ClefChanges, ThatWereCollectedComeBackWithTheirLook) {
    const support::Score score(kTwoStaves);
    const TMXREGION all = MakeRegion(kScoreStaves, 1, 1, 0, 2, 5, kMeasureEnd);
    CLEFENUM forced{.clef = kAlto, .percent = 60};
    forced.SetClefMode(kClefAlways);
    CreateClefChange(MakeRegion(kScoreStaves, 2, 3, 2048, 2, 3, kMeasureEnd), kClefInRegion, forced);
    const std::string before = clefs_of(1) + clefs_of(2);
    const std::vector<ClefChange> changes = GetClefChanges(all);
    EXPECT_EQ(changes.size(), 6u);

    CreateClefChange(all, kClefToEnd, {.clef = kAlto});
    CreateClefsWithChangeList(changes, all);
    EXPECT_EQ(clefs_of(1) + clefs_of(2), before);
    forced.position = 2048;
    EXPECT_EQ(LoadClefs(2, 3).back(), forced);
}

TEST(ClefChanges, KeepThePlaceThatAClefWasMovedTo) {
    const support::Score score("4/4\nbass: 2c3 treble 2c5");
    std::vector<CLEFENUM> clefs = LoadClefs(1, 1);
    clefs[1].horzOffset = -90, clefs[1].vertOffset = 12, clefs[1].flags |= kClefChangeHasHeight;
    SaveClefs(1, 1, clefs);
    CreateClefChange(MakeRegion(kScoreStaves, 1, 1, 2048, 1, 1, kMeasureEnd), kClefInRegion, {.clef = kAlto});
    clefs[1].clef = kAlto, clefs[1].percent = 0;
    EXPECT_EQ(LoadClefs(1, 1), clefs);
}

TEST(ClefChanges, AListOfOneBecomesThePlainClefOfItsCell) {
    const support::Score score("4/4 C\nbass: 2c3 treble 2c5");
    const auto list = uint16_t(GFHOLD(1, 1).clef);
    const int16_t first = GetStartingClef(list);
    EXPECT_FALSE(LastClefDeleted(1, 1));
    DeleteOther(kClefListTag, list, 1);
    EXPECT_TRUE(LastClefDeleted(1, 1));
    EXPECT_EQ(GFHOLD(1, 1).clef, first);
    EXPECT_FALSE(GFHOLD(1, 1).TestClefList() || ExistOther(kClefListTag, list));
    EXPECT_EQ(score.text(), "4/4 C\nbass: 2c3 2c5");
}

}  // namespace
