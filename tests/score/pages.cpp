#include "engine/score/pages/pages.h"

#include <gmock/gmock.h>

#include "engine/records/page_format.h"
#include "engine/score/pages/systems.h"
#include "engine/score/staves/staff_slots.h"
#include "support/score_text.h"

namespace {

using support::Score;

TEST(Pages, MeasuresAreFoundOnTheirSystemsAndPages) {
    const Score score("4/4 C\ntreble:");
    for (int16_t i = 1; i <= 4; ++i) {
        SSPEC system;
        system.InitToDefault(i, int16_t(5 * i - 4), int16_t(5 * i + 1), PAGEFORMAT());
        system.Save();
    }
    const int16_t kFirstSystems[] = {kPageWithoutMusic, 1, 3};
    for (int16_t i = 0; i < 3; ++i) {
        PAGESPEC page;
        page.InitToDefault(int16_t(i + 1), kFirstSystems[i], PAGEFORMAT());
        page.SavePageSpec(int16_t(i + 1));
    }
    struct Case {
        int16_t measure, system, page;
    };
    for (const Case& c : {Case{1, 1, 2}, {10, 2, 2}, {11, 3, 3}, {20, 4, 3}, {21, 0, 0}}) {
        EXPECT_EQ(FindSystem(c.measure), c.system);
        EXPECT_EQ(FindPage(c.measure), c.page);
    }
    EXPECT_EQ(CountPages(), 3);
    int16_t most, current;
    PAGESPEC::CalcMaxAndCurrCoverPages(most, current);
    EXPECT_EQ(most, 1);
    EXPECT_EQ(current, 1);

    // Two systems, each with the room below its staff and above it.
    SSPEC third(3);
    third.topMargin = third.bottomMargin = -24;
    third.Save();
    third.Save(4);
    EXPECT_EQ(PAGESPEC(3).GetTotalSystemHeight(PAGESPEC(), true, true), -96);
    EXPECT_EQ(PAGESPEC(3).GetTotalSystemHeight(PAGESPEC(), true, false), -48);
}

TEST(Pages, ScalingMakesMoreRoom) {
    PAGESPEC page;
    page.pageHeight = 200;
    page.pageWidth = 150;
    page.topMargin = page.rightMargin = -25;
    page.leftMargin = page.bottomMargin = 25;
    page.pageFlags = kPageIsScaled;
    ERECT area;
    page.pagePercent = 100;
    EXPECT_EQ(page.GetLayoutSpace(), 150);
    page.GetMarginRect(area);
    EXPECT_EQ(area, (ERECT{25, 175, 125, 25}));
    page.pagePercent = 50;
    EXPECT_EQ(page.GetLayoutSpace(), 300);
    page.GetPageRect(area);
    EXPECT_EQ(area, (ERECT{0, 400, 300, 0}));
}

TEST(Pages, EachStaffOfASystemCanHaveItsSize) {
    const Score score("4/4 C\ntreble:");
    SSPEC system;
    system.InitToDefault(1, 1, 5, PAGEFORMAT());
    system.Save();
    EXPECT_EQ(GetStaffPerc(1, 2), 100);
    SetStaffPerc(1, 2, 75);
    EXPECT_EQ(GetStaffPerc(1, 2), 75);
    EXPECT_EQ(GetStaffPerc(1, 1), 100);
    SetStaffPerc(1, 2, 100);
    EXPECT_FALSE(SSPEC(1).systemFlags & kSystemHasStaffSizes);
    system.SetStaffHeight(3072);
    EXPECT_EQ(system.ComputeReduction(), 5000);
}

}  // namespace
