#include "app/editing/clearing.h"

#include "app/editing/item_switches.h"
#include "app/editing/measures/measure_items.h"
#include "app/editing/measures/staff_items.h"
#include "app/editing/notes/ties.h"
#include "app/editing/region_pass.h"
#include "editing/edited_score.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/staves/staff_lists.h"
#include "engine/text/measure_texts.h"

namespace {

void erase(const TMXREGION& selected, Gap gap = Gap::kRests) {
    EXPECT_TRUE(MMEraseRegion(selected, gap, true));
}

TEST(Clearing, LeavesRestsOrClosesTheGap) {
    const struct {
        const char* music;
        TMXREGION selected;
        Gap gap;
        const char* expected;
    } kCases[] = {
        {"1c5~ | 1~c5~ | 1~c5", region(1, 1, 2, 0, 2, kEnd), Gap::kRests, "1c5 | | 1c5"},
        {"1c5", region(1, 1, 1, 1280, 1, 3071), Gap::kRests, "4c5~ 16~c5 16r 8r 4r 4c5"},
        {"4c5 4d5.[G7] 4e5 4f5", region(1, 1, 1, 1024, 1, 3071), Gap::kClosed, "4c5 4f5"},
        {"4f#5 4f#5~ 4~f#5 g8g5 4a5", region(1, 1, 1, 2048, 1, kEnd), Gap::kRests, "4f#5 4f#5 2r"},
        {"3:2/8(8c5 8d5 8e5) 2.f5", region(1, 1, 1, 0, 1, 1023), Gap::kRests, "4r 2.f5"},
        {"3:2/8(8c5 8d5 8e5) 2.f5", region(1, 1, 1, 341, 1, 682), Gap::kRests, "3:2/8(8c5 8r 8e5) 2.f5"},
        {"2e5 {4c5 4d5} 2f5", region(1, 1, 1, 0, 1, 2047), Gap::kRests, "2r 2f5"},
        {"2r 2f5 | 1g5", region(1, 1, 1, 1024, 2, 2047), Gap::kRests, "| 2r 2g5"},
        {"\"p\" 2c5 \"f\" 2d5", region(1, 1, 1, 2048, 1, kEnd), Gap::kRests, "\"p\" 2c5 2r"},
        {"2c5 bass 2d3 | 1e3", region(1, 1, 1, 0, 1, kEnd), Gap::kRests, "bass | 1e3"},
    };
    for (const auto& c : kCases) {
        const EditedScore score(std::string("4/4 C | |\ntreble: ") + c.music);
        EXPECT_EQ(score.after([&] { erase(c.selected, c.gap); }),
                  std::string("4/4 C | |\ntreble: ") + c.expected);
    }
}

TEST(Clearing, FindsTheNotesOfAPickup) {
    const EditedScore score("4/4 C |\ntreble: 8g4 8a4 4b4~ | 1~b4");
    SetPickup(2048);
    EXPECT_EQ(score.after([] { erase(region(1, 1, 1, 2560, 1, 3071)); }),
              "4/4 C |\ntreble: 8g4 8r 4b4~ | 1~b4");
    EXPECT_EQ(score.after([] { erase(region(1, 1, 1, 2048, 1, kEnd)); }), "4/4 C |\ntreble: | 1b4");
}

TEST(Clearing, TakesWhatLiesWhollyInsideItsStaves) {
    const EditedScore score(
        "4/4 C |: | :|\n"
        "treble: 1c5 | 2d5 2e5 | 1f5\n"
        "  shapes: slur 1.1-2.1, crescendo 2.1-2.2, crescendo 2.1-3.1\n"
        "treble: | \"p\" 1g4\n"
        "  shapes: crescendo 2.1-2.1\n"
        "bass: | 1c3");
    MeasExprAssign everywhere(2, 0);
    everywhere.staffOrList = 0;
    set_bits(everywhere.assignFlags, kExpressionOnOneStaff, false);
    everywhere.SaveExprAssign(2, 0);

    EXPECT_THAT(
        score.after([] { erase(region(1, 1, 2, 0, 2, kEnd)); }),
        testing::HasSubstr("1c5 | | 1f5\n  shapes: crescendo 2.1-3.1\ntreble: | 1g4\n  shapes: crescendo"));
    EXPECT_THAT(ShowStaffList(MeasExprAssign(2, 0).staffOrList, false).score, testing::ElementsAre(2, 3));
    EXPECT_TRUE(MSPEC(3).HasBackwardRepeatBar());
    EXPECT_EQ(score.after([] { erase(region(1, 3, 2, 0, 3, kEnd)); }),
              "4/4 C | | |\ntreble: 1c5\ntreble:\nbass:");
    EXPECT_FALSE(MSPEC(2).flags2 & kHasMeasureExpressions);
}

TEST(Clearing, MakesMeasuresLikeNewOnes) {
    const EditedScore score("4/4 D |: 3/4 F :| 2/4\ntreble: 1d5 | 2.f5 | 2g5");
    EXPECT_EQ(
        score.after([] { EXPECT_TRUE(MMClearRegion(region(1, 1, 2, 0, 2, kEnd), Reach::kEverything)); }),
        "4/4 D | | 2/4 F\ntreble: 1d5 | | 2g5");
}

TEST(Clearing, TakesOnlyTheKindsThatAreSwitchedOn) {
    const EditedScore score("4/4 C | :\ntreble: 2c5.[C] \"p\" 2d5~ | 1~d5>\nbass: 1c3.");
    const auto after = [&](const TMXREGION& selected, const MMMem& what) {
        return score.after([&] { EXPECT_TRUE(MMEditErase(selected, what, 0)); });
    };
    MMMem articulations;
    articulations.entryItems = {kArticulationDetails};
    EXPECT_EQ(after(region(1, 1, 1, 0, 1, kEnd), articulations),
              "4/4 C | :\ntreble: 2c5[C] \"p\" 2d5~ | 1~d5>\nbass: 1c3.");
    EXPECT_EQ(after(region(1, 2, 2, 0, 2, kEnd), MMMemDefaultOn()),
              "4/4 C |\ntreble: 2c5[C] \"p\" 2d5\nbass: 1c3.");
}

TEST(Ties, ThatLeadNowhereInsideTheirMeasureGo) {
    const EditedScore score("4/4 C |\ntreble: 4c5~ 4d5~ 4d5 4~e5~ | 2e5 2f5~");
    EXPECT_EQ(score.after([] { EXPECT_TRUE(check_ties(region(1, 1, 1, 0, 2, kEnd))); }),
              "4/4 C |\ntreble: 4c5 4d5~ 4~d5 4e5~ | 2~e5 2f5~");
}

TEST(Items, OfMeasuresAndStavesAreCopiedByTheirSwitches) {
    const EditedScore score(
        "4/4 C |: 3/4 D :| 4/4 C\n"
        "treble: | \"p\" 2.d5\n"
        "  shapes: crescendo 2.1-3.1\n"
        "bass: | \"f\" 2.d3 | \"pp\" 1c3");
    MeasTextAssign{.textBlock = 7}.SaveMeasTextAssign(1, 2, -1);
    const TMXREGION source = region(1, 1, 2, 0, 2, kEnd);
    EXPECT_EQ(score.after([&] {
        CopyPartialOthers(source, {0, 1, 3, 0}, {kMetreItem, kRepeatItem});
        CopySelectedInstMeasDetails(source, {0, 2, 3, 0}, StaffMeasureItems::every());
        DeletePartialOthers({kRepeatItem, kKeyItem}, 2);
    }),
              "4/4 C | 3/4 D |: C : |\n"
              "treble: | \"p\" 2.d5\n"
              "  shapes: crescendo 2.1-3.1\n"
              "bass: | \"f\" 2.d3 | \"p\" 1c3\n"
              "  shapes: crescendo 3.1-4.1");
    EXPECT_TRUE(MeasTextAssign().LoadMeasTextAssign(2, 3, 0));
    EXPECT_TRUE(MSPEC(3).flags2 & kHasMeasureText);
}

}  // namespace
