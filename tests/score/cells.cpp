#include <gmock/gmock.h>

#include "engine/records/region.h"
#include "engine/records/staff_lists.h"
#include "engine/records/tags.h"
#include "engine/score/entries/entry_chain.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/staves/staff.h"
#include "engine/store/document_store.h"
#include "engine/store/tables/others.h"
#include "support/score_text.h"

namespace {

using support::Score;

// The numbers of a layer's entries as they are linked.
std::vector<int32_t> chain(int16_t measure) {
    int32_t first = 0, last = 0;
    GetFramesEntryBounds(1, measure, 0, first, last);
    std::vector<int32_t> entries;
    for (EntryWalk walk(first, 0); walk.next();) entries.push_back(walk.entry.entnum);
    return entries;
}

TEST(Cells, AClefGoesOnUntilTheNextOne) {
    const Score score("4/4 C | | | |\ntreble: | | bass 1c3 | |");
    EXPECT_EQ(GetCurrentClef(1, 2, ODU::max()), kTrebleClef);
    EXPECT_EQ(GetCurrentClef(1, 5, 0), kBassClef);

    const CLEFENUM changes[] = {{kTrebleClef, 0}, {kAltoClef, 2048}};
    SaveAllOthers(kClefListTag, 1, changes, 2);
    GFHOLD cell;
    cell.flags = kCellHasClefList;
    cell.clef = 1;
    cell.SaveGFHOLD(1, 4);
    EXPECT_EQ(GetCurrentClef(1, 4, 2047), kTrebleClef);
    EXPECT_EQ(GetCurrentClef(1, 4, 2048), kAltoClef);
    EXPECT_EQ(GetCurrentClef(1, 5, 0), kAltoClef);
}

TEST(Cells, EachHasItsOwnSortedClefs) {
    const Score score("4/4 C | |\ntreble:");
    const CLEFENUM changes[] = {{kTrebleClef, 0}, {kBassClef, 3072}, {kAltoClef, 1024}, {kBassClef, 1024}};
    SaveAllOthers(kClefListTag, 1, changes, 4);
    SortClefList(1, true);
    EXPECT_EQ(CountOtherIncis(kClefListTag, 1), 2);
    GFHOLD cell;
    cell.flags = kCellHasClefList;
    for (const auto& [measure, list] : {std::pair(1, 1), {2, 1}, {3, 7}}) {
        cell.clef = int16_t(list);
        cell.SaveGFHOLD(1, int16_t(measure));
    }
    EXPECT_EQ(GFHOLD::CheckClefCorruption(true), 2);
    GFHOLD(1, 1).DeleteClefList();
    EXPECT_EQ(GetCurrentClef(1, 2, 0), kTrebleClef);
    EXPECT_EQ(GetCurrentClef(1, 2, 1024), kBassClef);
    EXPECT_EQ(GetCurrentClef(1, 3, 0), kBassClef) << "its list is gone";
}

TEST(Cells, TheCellOfAClefChangeStaysWhenItsMusicGoes) {
    const Score score("4/4 C | |\ntreble: 1c5 | bass 1c3 | 1c4");
    for (int16_t m = 1; m <= 3; ++m) EXPECT_TRUE(del_GHFR(1, m, 0));
    EXPECT_EQ(score.text(), "4/4 C | |\ntreble: | bass");
    EXPECT_FALSE(GFHOLD::ExistGFHOLD(1, 3));
    EXPECT_EQ(GetNextEntryNumber(0), 0);
}

TEST(Cells, AClefThatIsShownOnceMoreStaysWhenItsMusicGoes) {
    const Score score("4/4 C |\ntreble: 1c5 | 1c5");
    GFHOLD cell(1, 2);
    cell.SetClefMode(kClefAlways);
    cell.SaveGFHOLD(1, 2);
    del_GHFR(1, 2, 0);
    EXPECT_EQ(GFHOLD(1, 2).GetClefMode(), kClefAlways);
}

TEST(Cells, LayersAreFoundInARegionThatIsOpenAtItsEnd) {
    const Score score("4/4 C |\ntreble: 1c5\n  layer 3: | 1c4\nbass:\n  layer 2: 1c3");
    EXPECT_EQ(GetLayerUsageInRegion({{kScoreStaves, 1, 1, 0}, {kScoreStaves, 1, kToTheEnd, kMeasureEnd}}),
              0b101);
}

TEST(Cells, EntriesOfALayerFormOneChainThroughAllMeasures) {
    const Score score("4/4 C | |\ntreble: 2c5 2d5 | 1e5 | 1f5");
    EXPECT_THAT(chain(1), testing::ElementsAre(1, 2, 3, 4));
    {
        Edit edit(1);
        TGRAF frame;
        frame.fetch_GHFRAME(1, 2, 0);
        TENTRY copy = *frame.entry(0);
        copy.entnum = 0;
        *frame.InsertTGFEntry(0) = copy;
        frame.SaveTGRAF(1, 2, 0, nullptr, kLeaveTies, false, false, false);
        edit.end();
    }
    EXPECT_THAT(chain(1), testing::ElementsAre(1, 2, 5, 3, 4));
    EXPECT_EQ(score.text(), "4/4 C | |\ntreble: 2c5 2d5 | 1e5 1e5 | 1f5");
    MakeCurrentStore()->history.UndoEdit();
    EXPECT_THAT(chain(1), testing::ElementsAre(1, 2, 3, 4));

    HENTRY last(4);
    last.next = 2;
    last.SaveEntry();
    EXPECT_THAT(chain(1), testing::ElementsAre(1, 2, 3, 4)) << "a damaged file can hold a ring";
}

TEST(Cells, HeightsOfAStaffFollowItsLines) {
    const Score score("4/4 C\ntreble:");
    STAFFSPEC staff(1);
    EXPECT_EQ(staff.CalcMidLine(kTrebleClef), 6);
    EXPECT_EQ(staff.CalcMidLine(kBassClef), -6);
    EXPECT_EQ(staff.CalcMidLine(kAltoClef), 0);
    EXPECT_EQ(staff.GetStaffTopOVPU(0), 0);
    EXPECT_EQ(staff.GetStaffBottomOVPU(0), -96);
    EXPECT_EQ(staff.GetHarmonicMidLine(0), -48);
    EXPECT_EQ(staff.GetStaffLocation(-24), kOnStaffLine);
    EXPECT_EQ(staff.GetStaffLocation(-36), kInStaffSpace);
    EXPECT_EQ(staff.GetStaffLocation(24), kOnOutsideLine);
    staff.SetNormalStaffLines(1);
    EXPECT_EQ(staff.CountStaffLines(), 1);
    EXPECT_EQ(staff.GetStaffTopOVPU(0), staff.GetStaffBottomOVPU(0));
}

}  // namespace
