#include <gtest/gtest.h>

#include "engine/engraving/beams/beam_alterations.h"
#include "engine/records/tags.h"
#include "engine/score/entries/tie_alterations.h"
#include "engine/score/marks/chords.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/marks/lyrics.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"
#include "support/score_text.h"

namespace {

// A damaged file can have records under the number 0, where walks over all of them start.
TEST(RecordsOfNothing, DontHoldUpAWalk) {
    const support::Score score("4/4 C\ntreble: 1c5");
    for (const int16_t tag : {kMeasureExpressionTag, kChordSuffixTag, kTextRepeatDefinitionTag})
        for (const uint16_t number : {0, 1}) CreateOther(tag, number, nullptr);
    for (const int16_t tag : {kNoteExpressionTag, kVerseTag, kLyricEntryTag, kTieStartTag, kUpBeamTag})
        for (const uint16_t entry : {0, 1})
            for (int part = 0; part < 3; ++part) CreateDetail(tag, 0, entry, nullptr);

    int32_t entry = 0;
    int16_t number = 0, inci = 0, note = 0;
    uint16_t suffix = 0;
    const auto once = [](int expected, auto sweep) {
        int found = 0;
        while (found <= expected && sweep()) ++found;
        return found == expected;
    };
    EXPECT_TRUE(once(1, [&] { return MeasExprAssign::SweepMeasExprAssigns(number, inci); }));
    EXPECT_TRUE(once(1, [&] { return CHSUFFIX::SweepChordSuffix(suffix, inci); }));
    EXPECT_TRUE(once(1, [&] { return TextRepeatDef::Sweep(number); }));
    EXPECT_TRUE(once(3, [&] { return NoteExprAssign::Sweep(entry, inci); }));
    EXPECT_TRUE(once(3, [&] { return LYRDATA::SweepLyricData(kVerseTag, entry, inci); }));
    EXPECT_TRUE(once(1, [&] { return LyricEntryInfo::Sweep(entry); }));
    entry = inci = 0;
    EXPECT_TRUE(once(1, [&] { return TIESPEC::Sweep(entry, note, kTieStarts, inci); }));
    entry = inci = 0;
    EXPECT_TRUE(once(2, [&] { return SweepAllBeamAlts(kUpBeamTag, entry, inci); }));
}

}  // namespace
