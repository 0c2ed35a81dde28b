#include <gtest/gtest.h>

#include "engine/files/conversion/early/music_steps.h"
#include "engine/files/conversion/options/curve_steps.h"
#include "engine/layout/update.h"
#include "engine/records/entry_flags.h"
#include "engine/records/staff_lists.h"
#include "engine/score/entries/tie_alterations.h"
#include "engine/store/tables/entries.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/files/file_object.h"
#include "support/score_text.h"

namespace {

TIESPEC alteration_of(int32_t number) {
    TIESPEC tie;
    const HENTRY entry(number);
    EXPECT_TRUE(tie.LoadTIESPEC(number, int16_t(entry.notes[0].id()), kTieStarts)) << number;
    EXPECT_TRUE(entry.flags & kHasDotOrTieAlterations) << number;
    return tie;
}

void alter(int32_t number, TIESPEC tie) {
    HENTRY entry(number);
    entry.flags |= kHasDotOrTieAlterations;
    entry.SaveEntry();
    tie.SaveTIESPEC(number, int16_t(entry.notes[0].id()), kTieStarts);
}

TEST(OldTies, ChangedByHandStayWhereTheyWere) {
    const support::Score score(
        "4/4 |\n"
        "treble: 4c5~ 4~c5 2f4~ | 1~f4\n"
        "bass: 1c3~ | 1~c3\n"
        "break 2");
    init_pages(kScoreStaves);
    const StUndoOff no_undo(UndoSettings::kSuspended);
    const int32_t moved = 1, reshaped = 3, untouched = 5;
    TIESPEC tie;
    tie.startHorz = 3;
    tie.startVert = 2;
    alter(moved, tie);
    tie = {};
    tie.control1.height = tie.control2.height = 7;
    alter(reshaped, tie);

    ORVENAFILE file;
    Conversion conversion{.file = file};
    conversion.old_tie_options = {.height = 18,
                                  .startHorz = 2,
                                  .endHorz = -2,
                                  .startInset = 30,
                                  .endInset = 28,
                                  .startHeight = 10,
                                  .endHeight = 12};
    RunConversionAct(Convert380_Ties, conversion);

    const TIESPEC first = alteration_of(moved);
    EXPECT_EQ(first.GetStartEndPoint(kTieStarts), (ETOFFSET{11, 8}));
    EXPECT_EQ(first.startConnection, 0x4000 | 0x2000 | 2);
    EXPECT_EQ(first.endConnection, 0);
    EXPECT_EQ(first.controlFlags, 0);
    EXPECT_EQ(first.GetTiePlacementOption(kTieOuterPlacement), kTiePlacementOff);
    EXPECT_EQ(first.GetTiePlacementOption(kTieAfterSingleDot), kTiePlacementOn);

    const TIESPEC second = alteration_of(reshaped);
    EXPECT_EQ(second.control1, (TIESPEC::Control{28, 35}));
    EXPECT_EQ(second.control2, (TIESPEC::Control{-30, 37}));
    EXPECT_EQ(second.controlFlags, kTieControlsOn | kTieInsetsInOvpu);
    EXPECT_EQ(second.endConnection, 0x4000 | 15);
    EXPECT_EQ(second.GetTiePlacementOption(kTieOuterPlacement), kTiePlacedAsDocument);

    EXPECT_TRUE(alteration_of(untouched).IsDefaultTie());
}

TEST(OldTies, LeadToTheNextMeasure) {
    const support::Score score(
        "4/4 |\n"
        "treble: 1c5~ | 1c5");
    ORVENAFILE file;
    Conversion conversion{.file = file};
    RunConversionAct(SaveFrames_TmxR38, conversion);
    EXPECT_EQ(score.text(), "4/4 C |\ntreble: 1c5~ | 1~c5");
}

}  // namespace
