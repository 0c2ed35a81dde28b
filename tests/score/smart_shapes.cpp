#include <gmock/gmock.h>

#include <array>

#include "engine/records/tags.h"
#include "engine/score/entries/entry_details.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/marks/line_styles.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/entries.h"
#include "engine/store/tables/raw_texts.h"
#include "support/records.h"
#include "support/score_text.h"

namespace {

using testing::ElementsAre;

class SmartShapes : public testing::Test {
protected:
    // Entry n stands in measure n.
    static SMARTSHAPE on_entries(PRESET_SMART_SHAPE kind, int16_t from, int16_t to, int16_t from_note = 0,
                                 int16_t to_note = 0) {
        SMARTSHAPE shape(kind, 0);
        shape.flags |= kShapeOnEntries;
        shape.SetEntryStartPt({1, from, from, from_note});
        shape.SetEntryEndPt({1, to, to, to_note});
        return shape;
    }

    const support::Score score_{"4/4 C | | | |\ntreble: 1c5+e5 | 1d5+f5 | 1e5 | 1c5"};
};

TEST_F(SmartShapes, TheStoreHoldsTheLayoutOfDocuments) {
    SMARTSHAPE shape = on_entries(kSlurShape, 1, 2, 3, 4);
    shape.end.point.position = 0x12345;
    shape.end.breakAdjustment.y = -7;
    shape.endLyricTag = kVerseTag;
    shape.Save(shape.number = 9);
    int16_t words[46];
    LoadArrayFromOthers(kSmartShapeTag, 9, 0, words, sizeof words);
    EXPECT_THAT((std::array{words[0], words[2], words[20], words[21], words[31], words[39], words[45]}),
                ElementsAre(15, 0x6000, 0x2345, 1, -7, 4, kVerseTag));
    EXPECT_EQ(SMARTSHAPE(9), shape);
    EXPECT_TRUE(shape.Load_PreTmxR5(9));
    EXPECT_EQ(shape.endNote, 0);

    uint16_t number = 0;
    shape.Save(4);
    for (const int expected : {9, 4, 0}) EXPECT_EQ((SMARTSHAPE::Sweep(number, false), number), expected);
    for (const int expected : {4, 9, 0}) EXPECT_EQ((SMARTSHAPE::Sweep(number), number), expected);
}

TEST_F(SmartShapes, AnEntryThatGoesTakesItsShapesAlongAndLeavesNoTrace) {
    KCPartDefinition().SavePartDefinition(1);
    const std::string before = support::all_records();
    const uint16_t slur = CreateSmartShape(on_entries(kSlurShape, 1, 4));
    CreateSmartShapeHyphen({1, 1, 1, 1, kVerseTag}, {1, 2, 2, 1, kVerseTag});
    CreateSmartShapeWordExtension({1, 2, 2, 1, kVerseTag}, SS_ENTRY_ENDPT{1, 4, 4});
    EXPECT_EQ(support::lost_records(), "");
    {
        const StCurrentPart part(1);
        CENTERSHAPE{.start = {0, 5}}.SaveCenterSmartShape(slur, 1);
    }
    DeleteEntryDetails(4, 0, kHasSmartShapes);
    EXPECT_TRUE(HENTRY(1).flags2 & kHasSmartShapes) << "the hyphen is still there";
    DeleteEntryDetails(2, 0, kHasSmartShapes);
    EXPECT_EQ(support::all_records(), before);
    const StCurrentPart part(1);
    EXPECT_FALSE(CENTERSHAPE().LoadCenterSmartShape(slur, 1));
}

TEST_F(SmartShapes, ShapesOnNotesFollowTheirIdsAndGoWithThem) {
    const uint16_t upper = CreateSmartShape(on_entries(kGlissandoShape, 1, 2, 2, 2));
    const uint16_t within = CreateSmartShape(on_entries(kGlissandoShape, 1, 1, 1, 2));
    const uint16_t slur = CreateSmartShape(on_entries(kSlurShape, 1, 2));
    MOVE_NOTE_DETAILS_TABLE exchange;
    exchange.Set(0, 1, 2);
    exchange.Set(1, 2, 1);
    exchange.MoveNoteDetails(1);
    EXPECT_EQ(SMARTSHAPE(upper).startNote, 1);
    EXPECT_EQ(SMARTSHAPE(upper).endNote, 2);
    EXPECT_EQ(SMARTSHAPE(within).endNote, 1);
    DeleteNoteDetails(1, 1, 0, kHasSmartShapes, nullptr, nullptr);
    EXPECT_THAT(LoadSmartShapeEntryMarks(1), ElementsAre(slur));
}

TEST_F(SmartShapes, BendsKnowWhereTheirPitchGoes) {
    CreateSmartShape(on_entries(kBendCurveShape, 2, 3));
    CreateSmartShape(on_entries(kBendCurveShape, 3, 4));
    EXPECT_THAT((std::array{FindGuitarBendTo(2), FindGuitarBendTo(3), FindGuitarBendTo(4)}),
                ElementsAre(kNoBend, kBendUp, kBendDown));
}

TEST_F(SmartShapes, TurningAndSwappingKeepAllElse) {
    SMARTSHAPE bend = on_entries(kBendCurveShape, 1, 2, 1, 2);
    bend.properties = kShapeHidden;
    bend.set_bend_direction(kShapeBelow);
    EXPECT_TRUE(bend.is_hidden());
    EXPECT_EQ(bend.GetSmartShapeFreezeDir(), kShapeBelow);
    bend.SwapSmartShapeEnds();
    EXPECT_EQ(bend.GetEntryStartPt().entry, 2);
    EXPECT_EQ(bend.GetEntryStartPt().note, 2);
    EXPECT_TRUE(bend.BendHatToBendCurve(true));
    EXPECT_FALSE(bend.IsNoteBasedSmartShape());
    EXPECT_FALSE(bend.BendHatToBendCurve(false)) << "no tablature";

    SMARTSHAPE line(kSolidLineShape, 0), bracket(kSolidBracketUpShape, 0);
    line.start.adjustment.y = 10, line.end.adjustment.y = 21, bracket.start.adjustment.y = 40;
    EXPECT_TRUE(line.AlignSmartShape(bracket, kAlignShapeMiddleHeight));
    EXPECT_THAT((std::array{line.start.adjustment.y, line.end.adjustment.y}), ElementsAre(35, 46));
}

TEST_F(SmartShapes, APartKeepsWhatItMovedAndFollowsTheScoreInTheRest) {
    KCPartDefinition().SavePartDefinition(1);
    const uint16_t number = CreateSmartShape(on_entries(kDashedSlurShape, 1, 2));
    {
        const StCurrentPart part(1);
        SMARTSHAPE slur(number);
        EXPECT_EQ(slur.GetLinkState(), kLinked);
        slur.set_slur_direction(kShapeBelow);
        slur.start.adjustment.y = 9;
        slur.Save();
    }
    SMARTSHAPE slur(number);
    EXPECT_EQ(slur.preset(), kDashedSlurShape);
    EXPECT_EQ(slur.GetLinkState(), kPartlyLinked);
    slur.end.adjustment.y = 30;
    slur.properties = kShapeHidden;
    slur.Save();

    const StCurrentPart part(1);
    slur.Load(number);
    EXPECT_EQ(slur.preset(), kDashedSlurDownShape);
    EXPECT_EQ(slur.end.adjustment.y, 0) << "made for the other side";
    EXPECT_TRUE(slur.is_hidden());
    slur.SetLinkState(kLinked, kLinkPositions);
    EXPECT_EQ(SMARTSHAPE(number).end.adjustment.y, 30);
}

TEST_F(SmartShapes, LineStylesOwnTheirTextsAndChangeNumbersUnseen) {
    SSLINESTYLE style;
    style.set_characters({'~', {0, 24, 0}, -70000});
    style.caps = {kCapHook, kCapCustomArrow, -100000, 5};
    style.flags = SLS_MAKEHORZ;
    style.texts[kCentreFullText] = CreateRawTextBlock("gliss.", kSmartShapeText);
    style.SaveSmartShapeLineStyle(3);
    EXPECT_EQ(SSLINESTYLE(3).characters().repeat, -70000);
    const uint16_t line = CreateSmartShape(SMARTSHAPE(kCustomLineShape, 3));
    EXPECT_TRUE(SMARTSHAPE(line).has(kHorizontalShape));

    SSLINESTYLE::Swap(3, 7);
    EXPECT_FALSE(SSLINESTYLE::Exist(3));
    EXPECT_EQ(SSLINESTYLE(SMARTSHAPE(line).lineStyle), style);

    const SSLINESTYLE copy(SSLINESTYLE::Duplicate(7));
    EXPECT_TRUE(copy.DeepCompare(style));
    SSLINESTYLE::Delete(7);
    EXPECT_FALSE(copy.DeepCompare(style));
    EXPECT_EQ(get_text(kSmartShapeText, copy.texts[kCentreFullText]), "gliss.");
}

}  // namespace
