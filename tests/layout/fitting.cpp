#include "engine/layout/pages/fitting.h"

#include <gtest/gtest.h>

#include "engine/layout/pages/even_systems.h"
#include "engine/layout/pages/locks.h"
#include "engine/layout/pages/page_layout.h"
#include "engine/layout/pages/page_resetting.h"
#include "engine/layout/update.h"
#include "engine/records/page_format.h"
#include "engine/records/staff_lists.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/pages.h"
#include "engine/score/pages/systems.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/scoped_value.h"
#include "support/score_text.h"

namespace {

std::string empty_measures(int count) {
    std::string text = "4/4 C";
    for (int i = 1; i < count; ++i) text += " |";
    return text + "\ntreble:\nbass:";
}

std::string locks() {
    std::string text;
    for (int16_t m = 0; FREEZMEAS::Sweep(m);)
        text += std::to_string(m) + '-' + std::to_string(FREEZMEAS(m).endMeasure - 1) + ' ';
    return text;
}

// What is left below the last system.
OVPU free_on(int16_t page) {
    OVPU free = PAGESPEC(page).GetLayoutSpace();
    for (const SSPEC& system : SystemsOfPage(page))
        free += system.GetSystemHeight(true) + OVPU(system.distanceBetweenSystems);
    return free - OVPU(SystemsOfPage(page)[0].distanceBetweenSystems);
}

TEST(Fitting, CutsTheLocksThatAreInItsWay) {
    const struct {
        MeasureFit fit;
        const char *line, *locks;
    } cases[] = {
        {{.last = 10}, "", "1-4 5-8 9-10 11-12 "},
        {{.last = 8}, "\nrest 3-6", "1-7 8-8 9-12 "},
        {{.last = 8, .restsCountAsOne = false}, "\nrest 3-6", "1-4 5-8 9-12 "},
        {{.last = 8, .restsCountAsOne = false, .keepsRestsWhole = true}, "\nrest 3-6", "1-6 7-8 9-12 "},
        {{.first = 11, .perSystem = 3}, "", "1-10 11-13 14-14 "},
        {{.action = MeasureFit::kOneSystem, .first = 5, .last = 8}, "\nbreak 6", "1-4 5-8 9-12 "},
        {{.action = MeasureFit::kUnlock, .first = 5, .last = 8}, "", "1-4 "},
    };
    for (const auto& c : cases) {
        const support::Score score(empty_measures(14) + c.line);
        CreateFitMusicGroup(1, 12, {});
        FitMeasures(c.fit);
        EXPECT_EQ(locks(), c.locks);
        EXPECT_FALSE(MSPEC(6).flags2 & kSystemBreak);
    }
}

TEST(Fitting, EndsAGroupBeforeANewPage) {
    const support::Score score(empty_measures(8));
    MSPEC third(3);
    third.flags3 |= kPageBreak;
    third.SaveMSPEC();
    FitMeasures({});
    EXPECT_EQ(locks(), "1-2 5-8 ");
    recalc(kScoreStaves);
    EXPECT_EQ(FindSystemRange(2, 6).first, 1);
    EXPECT_EQ(FindSystemRange(2, 6).last, 8);
}

TEST(EvenSystems, FillFullPagesAndLeaveOthersAtTheUsualDistance) {
    const support::Score score(empty_measures(60));  // the last page has room for one more system
    FitMeasures({});
    recalc(kScoreStaves);
    SpaceSystemsEvenly({.resetDistances = true});
    const int16_t last = CountPages();
    ASSERT_GT(last, 1);
    EXPECT_GE(free_on(1), 0);
    EXPECT_LT(free_on(1), 12);
    EXPECT_EQ(SystemsOfPage(last).back().distanceBetweenSystems, GetCurrentPageFormat().systemDistance);

    SpaceSystemsEvenly({.firstPage = last, .fullness = 0});
    EXPECT_EQ(CountPages(), last);
    EXPECT_LT(free_on(last), 12);
}

TEST(EvenSystems, FollowAnEditOnlyOnThePagesThatItChanged) {
    const support::Score score(empty_measures(64));
    FitMeasures({});
    recalc(kScoreStaves);
    SpaceSystemsEvenly({.resetDistances = true});
    SSPEC by_hand(2);
    by_hand.distanceBetweenSystems = -7;
    by_hand.Save();

    // One more system pushes the last one of each page to the next.
    const ChangedPages pages;
    const int16_t cut = SystemsOfPage(2).front().startMeasure;
    FitMeasures({.first = cut, .last = int16_t(cut + 3), .perSystem = 2});
    UpdateLayout_RecalcMeasures();
    pages.space_evenly();
    EXPECT_EQ(SSPEC(2).distanceBetweenSystems, -7);
    const std::vector<SSPEC> third = SystemsOfPage(3);
    EXPECT_EQ(third[1].distanceBetweenSystems, third[2].distanceBetweenSystems);
}

TEST(EvenSystems, LeaveThePageBeforeThoseThatAreSpacedAsItIs) {
    const StValue closer(uPageFormat.systemDistance, int16_t(-40));
    const support::Score score(empty_measures(64));
    FitMeasures({});
    recalc(kScoreStaves);
    const size_t systems = SystemsOfPage(1).size();
    ASSERT_GE(free_on(1), -SSPEC(int16_t(systems + 1)).GetSystemHeight(true)) << "one more would have room";
    SpaceSystemsEvenly({.firstPage = 2, .resetDistances = true});
    EXPECT_EQ(SystemsOfPage(1).size(), systems);
}

TEST(EvenSystems, TakeTheDistanceOfThePageThatTheyComeTo) {
    const support::Score score(empty_measures(64));
    FitMeasures({});
    recalc(kScoreStaves);
    SpaceSystemsEvenly({.resetDistances = true});
    const int16_t top = SystemsOfPage(2).front().startMeasure;
    FitMeasures({.last = 16, .perSystem = 8});
    UpdateLayout_RecalcMeasures();
    ASSERT_EQ(FindPage(top), 1);
    const int16_t came = FindSystem(top);
    EXPECT_EQ(SSPEC(came).distanceBetweenSystems, SSPEC(int16_t(came - 1)).distanceBetweenSystems);
}

TEST(EvenSystems, MoveCloserWhenThePageNeedsAnotherLineForItsMusic) {
    for (const bool by_hand : {false, true}) {
        const support::Score score(empty_measures(12));
        FitMeasures({});
        recalc(kScoreStaves);
        SpaceSystemsEvenly({.resetDistances = true});
        SSPEC second(2);
        if (by_hand) second.distanceBetweenSystems += 40, second.Save();
        FitMeasures({.last = 4, .perSystem = 2});
        UpdateLayout_RecalcMeasures();
        EXPECT_EQ(CountPages(), by_hand ? 2 : 1);
        EXPECT_EQ(SSPEC(2).distanceBetweenSystems == second.distanceBetweenSystems, by_hand);
    }
}

TEST(Systems, ThatLeftStavesOutShowAllAgain) {
    const support::Score score(empty_measures(12));
    FitMeasures({});
    recalc(kScoreStaves);
    for (const int16_t number : {1, 3}) {
        INSTUSED{.staff = 2, .separation = 0}.Save(uint16_t(number), -1, false);
        SSPEC system(number);
        system.systemFlags |= kSystemHasOwnStaves;
        system.Save();
    }
    UnOptimizeStaves(2, 0);
    recalc(kScoreStaves);
    EXPECT_EQ(GetIUListOfSystem(1, kScoreStaves), 1);
    EXPECT_FALSE(INSTUSED::Exist(3, 0));
    EXPECT_EQ(SSPEC(3).GetSystemHeight(false), SSPEC(2).GetSystemHeight(false));
}

TEST(Systems, ShowAStaffAgainThatGetsItsFirstNotes) {
    for (const bool had_notes : {false, true}) {
        const support::Score score(std::string("4/4 |\ntreble: 1c5 |\ntreble: ") +
                                   (had_notes ? "1e5 |" : "|"));
        recalc(kScoreStaves);
        INSTUSED{.staff = 1, .separation = 0}.Save(1, -1, false);
        SSPEC system(1);
        system.systemFlags |= kSystemHasOwnStaves;
        system.Save();
        Edit edit(1);
        TGRAF music;
        music.fetch_GHFRAME(had_notes ? 2 : 1, 1, 0);
        if (!had_notes) music.ClearEntryNumbers();
        music.entry(0)->duration /= 2;
        music.SaveTGRAF(2, 1, 0, nullptr, kLeaveTies, false, false, false);
        edit.end();
        EXPECT_EQ(GetIUListOfSystem(1, kScoreStaves), had_notes ? 1 : kScoreStaves);
    }
}

TEST(Pages, OfOneSideGoBackToTheFormatWithTheirSystems) {
    const support::Score score(empty_measures(60));
    FitMeasures({});
    recalc(kScoreStaves);
    const auto width = PAGESPEC(1).pageWidth;
    for (const int16_t number : {1, 2}) {
        PAGESPEC page(number);
        page.pageWidth = 2000;
        page.SavePageSpec(number);
        SSPEC system = SystemsOfPage(number).back();
        system.leftMargin = 77;
        system.Save();
    }
    RedefinePages(PageSides::kLeft, 1, INT16_MAX, false);
    EXPECT_EQ(PAGESPEC(1).pageWidth, 2000);
    EXPECT_EQ(SystemsOfPage(1).back().leftMargin, 77);
    EXPECT_EQ(PAGESPEC(2).pageWidth, width);
    EXPECT_NE(SystemsOfPage(2).back().leftMargin, 77);

    DoCreateBlankPage(2);
    RedefinePages(PageSides::kAll, 1, INT16_MAX, true);
    EXPECT_EQ(PAGESPEC(1).firstSystem, 0);
    EXPECT_EQ(PAGESPEC(2).firstSystem, kPageWithoutMusic);
}

}  // namespace
