#include "engine/layout/pages/linked_parts.h"

#include <gmock/gmock.h>

#include "engine/graphics/fonts/default_fonts.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/score/entries/entry.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/pages.h"
#include "engine/score/pages/parts.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/tables/measure_move.h"
#include "engine/store/undo/undo_steps.h"
#include "engine/text/inserts.h"
#include "support/score_text.h"

namespace {

using testing::ElementsAre;

TEST(LinkedParts, ComeAndGoWithoutGapsInNumbersOrOrder) {
    const support::Score score("4/4 C\ntreble: 1c5");
    SetupTamsorFonts();
    InitializeScorePart("Größe ^2");
    InitializeScorePart("Other");
    for (const int order : {3, 2, 1}) KCPartDefinition{.order = uint16_t(order)}.InitializeNewPart();

    KCPartDefinition::Delete(0);
    KCPartDefinition::Delete(2);
    KCPartDefinition first, third;
    ASSERT_TRUE(first.LoadPartDefinition(1) && third.LoadPartDefinition(3));
    EXPECT_EQ(first.order, 2);
    EXPECT_EQ(third.order, 1);
    EXPECT_EQ(KCPartDefinition().InitializeNewPart(), 2);

    KCPartDefinition::DeleteAll();
    EXPECT_THAT(ScoreAndParts(), ElementsAre(0));
    EXPECT_EQ(GetPartName(0, false), "Größe ^2");
}

TEST(LinkedParts, AreSpacedAndLaidOutWhenAskedFor) {
    const support::Score score("4/4 C |\ntreble: 1c5 | 8c5 8d5 8e5 8f5 8c5 8d5 8e5 8f5");
    EXPECT_TRUE(spart_elayo(0, false));
    EXPECT_LT(MSPEC(1).width, MSPEC(2).width);

    InitializeScorePart({});
    EXPECT_FALSE(RecalcPart(0));
    KCPartDefinition::SetNeedsRecalc(0, true);
    EXPECT_TRUE(RecalcPart(0));
    EXPECT_EQ(FindPage(2), 1);
    EXPECT_FALSE(RecalcPart(0));
}

TEST(LinkedParts, AreSpacedWithinTheLastStep) {
    const support::Score score("4/4 C | |\ntreble: 1c5 | 8c5 8d5 8e5 8f5 8c5 8d5 8e5 8f5 | 1c5");
    const auto part = int16_t(KCPartDefinition().InitializeNewPart());
    IULIST staves(kScoreStaves);
    const StCurrentPart linked(part);
    staves.Save(kScoreStaves, false);
    {
        const StCurrentPart in_score(0);
        Edit edit(1);
        HENTRY note(1);
        note.duration = 2048;
        note.SaveEntry();
        ApplyAutomaticSpacing(1, 2, 0);
        MoveMeasures({.first = 3, .by = -1}), MoveMeasures({.first = 1, .by = 1});
        edit.end();
    }
    const uint32_t step = GetLastTransactionID();
    UndoOrvenaEdit();
    SettleLayout(kScoreStaves);
    EXPECT_TRUE(RedoOrvenaEdit()) << "the part was only shown";
    FlushStaleParts();
    EXPECT_EQ(MSPEC(3).positioning(), kPositionByNotes);
    EXPECT_EQ(GetLastTransactionID(), step) << "steps of its own would push the person's out of the history";
}

// A score that nobody looked at was spaced once, for several steps.
TEST(LinkedParts, AreSpacedAgainForTheStepsThatStay) {
    const support::Score score("4/4 C |\ntreble: 8c5 8d5 8e5 8f5 8c5 8d5 8e5 8f5 | 1c5");
    KCPartDefinition().InitializeNewPart();
    spart_elayo(kScoreStaves, false);
    const auto set_duration = [](int32_t entry, int16_t duration) {
        const StCurrentPart in_part(1);
        Edit edit(1);
        HENTRY note(entry);
        note.duration = duration;
        note.SaveEntry();
        ApplyAutomaticSpacing(1, 1, 0);
        edit.end();
    };
    set_duration(1, 256);
    SettleLayout(kScoreStaves);
    const int16_t after_one = MSPEC(1).width;
    UndoOrvenaEdit();
    const int16_t before = MSPEC(1).width;
    EXPECT_NE(before, after_one);

    set_duration(1, 256), set_duration(2, 256);
    SettleLayout(kScoreStaves);
    EXPECT_NE(MSPEC(1).width, after_one);
    UndoOrvenaEdit();
    SettleLayout(kScoreStaves);
    EXPECT_EQ(MSPEC(1).width, after_one);
    UndoOrvenaEdit();
    SettleLayout(kScoreStaves);
    EXPECT_EQ(MSPEC(1).width, before);
}

}  // namespace
