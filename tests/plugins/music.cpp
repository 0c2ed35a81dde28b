#include <gmock/gmock.h>

#include "engine/layout/update.h"
#include "engine/records/staff_lists.h"
#include "plugins/bundles.h"
#include "support/edit_checks.h"
#include "support/score_text.h"

namespace {

constexpr uint16_t kScore = 0;

EXTGFR10a* load(int16_t measure, int16_t slot = 1, int16_t layer = 0) {
    return PX_LoadTGF(kScore, slot, measure, layer, 0, PX_VERSION);
}

TEST(FramesOfPlugIns, BecomeTheMusicThatTheyAreChangedTo) {
    const support::Score score(
        "4/4 D | |\n"
        "treble: 4d5+f#5 3:2/8(8e5 8f#5 8g5) 2a5 | 1b4 | 4c#5 4d5 4e5 4f#5\n"
        "bass: 1d3");
    const RunningTest plug_in;
    EXTGFR10a* frame = load(1);
    ASSERT_TRUE(frame);
    ASSERT_EQ(frame->count, 5);
    EXPECT_EQ(frame->staff, 1);
    EXPECT_EQ(frame->entries[0].notes[1].step - frame->entries[0].notes[0].step, 2);
    EXPECT_EQ(+frame->entries[2].position, 1024 + 341);
    ASSERT_EQ(frame->tuplet_count, 1);
    EXPECT_EQ(frame->tuplets[0].first, 1);
    EXPECT_EQ(frame->tuplets[0].tuplet.count, 3);
    EXPECT_EQ(PX_GetTGFDuration(frame, PX_VERSION), 4096);

    // Its last note again, an octave and a half step higher, in two halves of its length.
    EXPECT_FALSE(PX_InsertEXENTRY(frame, 6, 1, PX_VERSION));
    EXPECT_FALSE(PX_InsertEXENTRY(frame, -1, 1, PX_VERSION));
    ASSERT_TRUE(PX_InsertEXENTRY(frame, 5, 2, PX_VERSION));
    ASSERT_EQ(frame->count, 7);
    frame->entries[4].duration = 1024;
    frame->entries[5] = frame->entries[4];
    frame->entries[5].notes[0].step += 7;
    frame->entries[5].notes[0].alteration = 1;
    frame->entries[5].notes[0].flags |= 0x01000000;
    EXPECT_TRUE(PX_SaveTGF(frame, PX_VERSION));
    EXPECT_THAT(support::Score::text(), testing::HasSubstr("8g5) 4a5 4a#6 | 1b4 |"));

    // In another place it is a copy.
    EXPECT_TRUE(PX_DeleteEXENTRY(frame, 1, 3, PX_VERSION));
    frame->measure = 2;
    EXPECT_TRUE(PX_SaveTGF(frame, PX_VERSION));
    EXPECT_THAT(support::Score::text(), testing::HasSubstr("8g5) 4a5 4a#6 | 4d5+f#5 4a5 4a#6 |"));
    PX_FreeTGF(frame, PX_VERSION);
    EXPECT_FALSE(PX_SaveTGF(frame, PX_VERSION));

    frame = load(3);
    EXPECT_FALSE(PX_DeleteEXENTRY(frame, 4, 1, PX_VERSION));
    EXPECT_TRUE(PX_DeleteEXENTRY(frame, 2, 100, PX_VERSION));
    EXPECT_EQ(frame->count, 2);
    frame->entries[1].duration = 5 * 512;
    PX_ReduceEntries(frame, PX_VERSION);
    EXPECT_EQ(frame->count, 3);
    EXPECT_THAT(support::Score::text(), testing::HasSubstr("| 4c#5 4d5~ 4.~d5"));
    frame->count = 0;
    EXPECT_TRUE(PX_SaveTGF(frame, PX_VERSION));
    PX_FreeTGF(frame, PX_VERSION);

    frame = load(3);
    EXPECT_EQ(frame->count + frame->frame, 0);
    EXPECT_FALSE(frame->entries);
    PX_FreeTGF(frame, PX_VERSION);
    EXPECT_EQ(support::lost_by_edits(), "");
}

// The program's own edits, each on a score of its own.
TEST(EditsOfPlugIns, ChangeTheScore) {
    static EXTGFR10a* frame;
    const EREGION second_measure = {{kScore, 1, 2, 0}, {kScore, 1, 2, 0x7FFFFFFF}};
    static const EREGION region = second_measure;
    constexpr PXCellPlace kFirst = {kScore, 1, 1}, kSecond = {kScore, 1, 2}, kBelow = {kScore, 2, 2};
    static const PXCellPlace first = kFirst, second = kSecond, below = kBelow;
    const struct {
        const char* what;
        int32_t (*edit)();
        const char* music;  // of the first staff, then of the second
    } cases[] = {
        {"insert", [] { return PX_InsertMeasures(2, 1, 0, PX_VERSION); }, "4c4 4e4+g4 2r | | 2d4 2f4 | 1g4"},
        {"old", [] { return int32_t(!PX_InsertMeasures(2, 1, 0, PX_VERSION_10)); },
         "4c4 4e4+g4 2r | 2d4 2f4 | 1g4"},
        {"delete", [] { return PX_DeleteMeasures(2, 100, 0, PX_VERSION); }, "4c4 4e4+g4 2r\n"},
        {"none", [] { return int32_t(!PX_DeleteMeasures(2, 0, 0, PX_VERSION)); }, "2r | 2d4 2f4 | 1g4"},
        {"copy one note",
         [] {
             frame = load(1);
             PX_SelectNote(&frame->entries[1], 1);
             PX_FreeTGF(frame, PX_VERSION);
             return PX_NoteMover(&first, &below, 2, 0, 0);
         },
         "bass: | 4r 4g4 2r"},
        {"move all",
         [] {
             const PXCellPlace nowhere = {kScore, 3, 2};
             return int32_t(!PX_NoteMover(&second, &nowhere, 3, -1, 1) &&
                            PX_NoteMover(&second, &below, 3, -1, 1));
         },
         "bass: | 2d4 2f4"},
        {"copy and paste",
         [] {
             const int32_t token = PX_CopyCutMusic(&region, 0);
             EREGION third = region;
             third.start.measure = third.end.measure = 3;
             return int32_t(token == 1 && PX_CopyCutMusic(&region, 0) == 2 && PX_DisposeTmxClipFileToken(1) &&
                            !PX_DisposeTmxClipFileToken(1) && !PX_InsertMergeMusic(1, &third, 0) &&
                            PX_InsertMergeMusic(2, &third, 0) && PX_CopyCutMusic(&region, 1) == 1 &&
                            PX_DisposeTmxClipFileToken(1) && PX_DisposeTmxClipFileToken(2));
         },
         "2r | | 2d4 2f4"},
        {"rebar",
         [] {
             const PXMetre beats = {2, 2048, 0};
             return int32_t(PX_RebarRegion(&region, 4, 1, 1, 0) && PX_RebeamRegion(&region, &beats) &&
                            PX_RebeamRegion(&region, nullptr) && PX_UpdateLayout(2, 1) &&
                            !PX_RebarRegion(nullptr, 0, 0, 0, 0));
         },
         "4c4 4e4+g4 2r | 2d4 2f4 | 1g4"},
        {"cancelled",
         [] {
             void* report = PX_StartMassEdit(&region, 0);
             return int32_t(report && PX_MassEditProgress(report, 1, 1, 2, 0) &&
                            PX_DeleteMeasures(1, 1, 0, PX_VERSION) && PX_EndMassEdit(report, 1) &&
                            !PX_EndMassEdit(report, 1));
         },
         "4c4 4e4+g4 2r | 2d4 2f4 | 1g4"},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.what);
        const support::Score score("4/4 | |\ntreble: 4c4 4e4+g4 2r | 2d4 2f4 | 1g4\nbass: | |");
        {
            const RunningTest plug_in;
            EXPECT_TRUE(one.edit());
        }
        EXPECT_THAT(support::Score::text() + "\n", testing::HasSubstr(one.music));
        EXPECT_EQ(support::lost_by_edits(), "");
    }
}

TEST(QuestionsOfPlugIns, AreAnswered) {
    const support::Score score(
        "4/4 D | 4/4 | 3/4\n"
        "treble: 4d5[D] 4e5 4f#5[Em7] 4g5[A7] | 1a5 | 2.b5\n"
        "  verse 1: Hal- le- lu- jah a- men");
    recalc(kScoreStaves);
    const RunningTest plug_in;

    char text[16];
    int16_t length, hyphen;
    int32_t width;
    PXTextStyle style = {};
    ASSERT_TRUE(PX_SyllableInfo(PX_VERSE, 1, 3, text, 3, &length, &style, &hyphen, &width));
    EXPECT_STREQ(text, "lu");
    EXPECT_EQ(length, 2);
    EXPECT_TRUE(hyphen);
    EXPECT_GT(width, 0);
    EXPECT_GT(style.size, 0);
    EXPECT_FALSE(PX_SyllableInfo(PX_VERSE, 1, 100, text, sizeof text, &length, &style, &hyphen, &width));
    EXPECT_STREQ(PX_GetSyllable("Hal-le-lu", 2, PX_VERSE, nullptr), "lu");
    EXPECT_FALSE(PX_GetSyllable("Hal-le-lu", 3, PX_VERSE, nullptr));
    int16_t literal = 0;
    EXPECT_STREQ(PX_ParseCaretCommand("^^x", &literal, PX_VERSE, nullptr), "x");
    EXPECT_TRUE(literal);
    EXPECT_STREQ(PX_ParseCaretCommand("^size(20)x", &literal, PX_VERSE, &style), "x");
    EXPECT_FALSE(literal);
    EXPECT_EQ(style.size, 20);

    char name[PX_FONT_NAME_SIZE];
    const int32_t font = PX_FontNameToNum("Some Family");
    EXPECT_TRUE(PX_FontNumToName(int16_t(font), name));
    EXPECT_STREQ(name, "Some Family");
    EXPECT_EQ(PX_FontNameToNum("Some Family"), font);
    EXPECT_EQ(PX_FontNameToNum(""), -1);

    EXPECT_EQ(PX_SlotToInst(1, kScore), 1);
    EXPECT_EQ(PX_InstToSlot(1, kScore), 1);
    EXPECT_EQ(PX_InstToSlot(2, kScore), 0);
    EXPECT_EQ(PX_GetKeySig(1, 0, 0, nullptr), 2);
    EXPECT_EQ(PX_GetMeasureDuration(3, 1024), 3072);
    EXPECT_TRUE(PX_MidiNoteToString(61, text, sizeof text, 0));
    EXPECT_STREQ(text, "C#4");
    EXPECT_EQ(PX_StringToMidiNote("C#4"), 61);

    EXTGFR10a* frame = load(1);
    EXPECT_EQ(PX_NoteToMidi(&frame->entries[2].notes[0], 2), 78);
    EEntryMetrics metrics[4];
    EMeasureMetrics measure;
    ASSERT_TRUE(PX_GetTGFEntryMetrics(frame, metrics, &measure, 1));
    EXPECT_EQ(measure.slot, 1);
    EXPECT_LT(+measure.left_dot, +measure.right_dot);
    EXPECT_EQ(+metrics[1].position, 1024);
    EXPECT_LT(+metrics[0].notes_area[2], +metrics[1].notes_area[0]);
    EXPECT_LT(+metrics[0].notes[0].height, +metrics[1].notes[0].height);
    EXPECT_NEAR(+metrics[0].notes[0].width, 28, 8);
    EXPECT_FALSE(PX_GetEntryMetrics(1, 2, frame->entries[0].number, metrics, &measure, 0));
    PX_FreeTGF(frame, PX_VERSION);

    PXChordList chords;
    const auto list = [&](int16_t last) {
        const EREGION region = {{kScore, 1, 1, 0}, {kScore, 1, last, 0x7FFFFFFF}};
        return PXP_GetAcPRGChordListMac(&region, &chords);
    };
    ASSERT_EQ(list(2), 0);
    EXPECT_EQ(chords.measures, 2);
    EXPECT_STREQ(chords.chords[0][0], "D");
    EXPECT_STREQ(chords.chords[0][1], "Em7");
    EXPECT_STREQ(chords.chords[1][0], "A7");
    EXPECT_STREQ(chords.chords[1][1], "A7");
    EXPECT_EQ(list(3), 2);
    EXPECT_EQ(list(0), 3);
}

}  // namespace
