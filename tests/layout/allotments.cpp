#include "engine/layout/spacing/allotments.h"

#include <gtest/gtest.h>

#include "engine/records/layout_options.h"
#include "engine/store/asks.h"
#include "engine/store/current_document.h"
#include "support/score_text.h"

namespace {

TEST(Allotments, FollowTheFormula) {
    const LAYOUT_OPTIONS standard;
    const std::pair<ODU, OVPU> widths[] = {{0, 0},      {256, 32},   {512, 52},  {1024, 84},
                                           {1536, 111}, {2048, 136}, {4096, 220}};
    for (const auto& [duration, width] : widths)
        EXPECT_EQ(GetAllotment(standard, duration), width) << duration;
}

// A table comes back from the document sorted, without what makes no sense.
TEST(Allotments, FollowTheTable) {
    const support::Score score("4/4\ntreble: 1c5");
    LAYOUT_OPTIONS stored;
    stored.allotments[0] = {1024, 80};
    stored.allotments[1] = {512, 60};
    stored.allotments[2] = {256, 0};
    SaveAllotments(stored);

    LAYOUT_OPTIONS options;
    LoadAllotments(options);
    EXPECT_EQ(options.allotments[0], (Allotment{512, 60}));
    EXPECT_EQ(options.allotments[2], Allotment());
    options.useAllotments = true;
    EXPECT_EQ(GetAllotment(options, 768), 72);
    EXPECT_EQ(GetAllotment(options, 2048), 129);
    EXPECT_EQ(GetAllotment(options, 1024, true), 84);
    options.switches |= kScaleShorterDuration;
    EXPECT_EQ(GetAllotment(options, 768), 80);  // 60 * 1.618 ^ log2(1.5), but not above its neighbour
}

TEST(Allotments, OptionsOfZerosAreRepaired) {
    const support::Score score("4/4\ntreble: 1c5");
    LAYOUT_OPTIONS options;
    LAYOUT_GLOBALS zeros;
    for (uint16_t& word : zeros.words) word = 0;
    zeros.copy_to(options);
    CompleteLayoutOptions(options);
    EXPECT_EQ(GetAllotment(options, 1024), 84);
    EXPECT_EQ(options.maxMeasureWidth, 1800);
}

}  // namespace
