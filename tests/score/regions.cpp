#include "engine/score/time/regions.h"

#include <gmock/gmock.h>

#include "engine/score/measures/pickup.h"
#include "engine/score/time/region_steps.h"
#include "support/score_text.h"

namespace {

constexpr char kTwoStaves[] =
    "4/4 | | 3/4\n"
    "treble: 4c5 4d5 2e5 | 1f5 | 2.g5\n"
    "bass: 4.c3 8d3 2e3 | | 4c3 2d3";

TMXREGION region(int top, int bottom, int first, int from, int last, int to) {
    return {{0, int16_t(top), int16_t(first), ODU(from)}, {0, int16_t(bottom), int16_t(last), ODU(to)}};
}
const int kEnd = kMeasureEnd.value;

std::string text(const TMXREGION& r) {
    const auto point = [](const TMXMUSICPOINT& p) {
        return std::to_string(p.measure) + ":" + (p.odu == kMeasureEnd ? "end" : std::to_string(p.odu.value));
    };
    return point(r.start) + "-" + point(r.end);
}

template <class Step>
std::vector<std::string> walk(TMXREGION r, int steps, Step step) {
    std::vector<std::string> seen;
    while (steps--) step(r), seen.push_back(text(r));
    return seen;
}

using testing::ElementsAre;

TEST(Regions, GrowAndShrinkByTheEntriesOfAllTheirStaves) {
    const support::Score score(kTwoStaves);
    EXPECT_THAT(walk(region(1, 2, 1, 0, 1, 1023), 7, ExtendRightByOneEntry),
                ElementsAre("1:0-1:1535", "1:0-1:2047", "1:0-1:end", "1:0-2:end", "1:0-3:1023", "1:0-3:end",
                            "1:0-3:end"));
    EXPECT_THAT(walk(region(1, 1, 2, 0, 2, kEnd), 4, ExtendLeftByOneEntry),
                ElementsAre("1:2048-2:end", "1:1024-2:end", "1:0-2:end", "1:0-2:end"));
    EXPECT_THAT(walk(region(1, 1, 1, 1024, 2, kEnd), 4, ContractFromRightByOneEntry),
                ElementsAre("1:1024-1:end", "1:1024-1:2047", "1:0-1:1023", "1:0-1:1023"));
    EXPECT_THAT(walk(region(1, 1, 1, 1024, 1, kEnd), 4, ContractFromLeftByOneEntry),
                ElementsAre("1:2048-1:end", "2:0-2:end", "3:0-3:end", "3:0-3:end"));
}

TEST(Regions, GrowByMeasuresAfterCompletingTheirOwn) {
    const support::Score score(kTwoStaves);
    EXPECT_THAT(walk(region(1, 1, 2, 0, 2, 512), 3, [](TMXREGION& r) { ExtendRight(r, 1); }),
                ElementsAre("2:0-2:end", "2:0-3:end", "2:0-3:end"));
    TMXREGION one = region(1, 1, 2, 0, 2, kEnd);
    EXPECT_TRUE(ContractFromRight(one, 1));
    EXPECT_EQ(one.start.measure, 1);
    EXPECT_EQ(one.horizontalAnchor, kMovesStart);
    ContractFromTop(one);
    EXPECT_TRUE(IsStackSelection(one));
}

TEST(Regions, LastAsLongAsAsked) {
    const support::Score score(kTwoStaves);
    const std::pair<int, const char*> kCases[] = {
        {1024, "1:3072-1:end"}, {2048, "1:3072-2:1023"}, {1024 + 4096 + 3072 + 4096, "1:3072-5:1023"}};
    for (const auto& [duration, expected] : kCases) {
        TMXREGION made;
        CalcMusicRegion(made, {0, 1, 1, 3072}, ODU(duration));
        EXPECT_EQ(text(made), expected);
    }
}

TEST(Regions, HoldAPickupWholeFromItsFirstNoteOn) {
    const support::Score score(kTwoStaves);
    SetPickupValue(1024);
    EXPECT_TRUE(RegionSpan(region(1, 1, 1, 3072, 2, 10), 1).is_whole());
    EXPECT_TRUE(IsODUItemInMeasRange(region(1, 1, 1, 3072, 2, 10), 1, -20));
    EXPECT_FALSE(IsODUItemInMeasRange(region(1, 1, 1, 3584, 2, 10), 1, -20));
    EXPECT_FALSE(IsODUItemInMeasRange(region(1, 1, 1, 3584, 2, 10), 2, 11));
    SetPickupValue(0);
}

TEST(Regions, AreCopiedInAnOrderThatOverwritesNoSource) {
    const support::Score score(kTwoStaves);
    EXPECT_THAT(PairMeasures(region(1, 2, 1, 0, 2, kEnd), {0, 1, 2, 0}),
                ElementsAre(CopyPair{2, 3}, CopyPair{1, 2}));
    EXPECT_THAT(PairMeasures(region(1, 2, 2, 0, 3, kEnd), {0, 1, 1, 0}),
                ElementsAre(CopyPair{2, 1}, CopyPair{3, 2}));
    EXPECT_THAT(PairStaves(region(1, 2, 1, 0, 2, kEnd), {0, 2, 1, 0}), ElementsAre(CopyPair{1, 2}));
}

}  // namespace
