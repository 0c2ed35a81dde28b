#include <gmock/gmock.h>

#include <set>

#include "drawn_score.h"
#include "engine/engraving/expressions/old_expressions.h"
#include "engine/engraving/expressions/tempo_marks.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/marks/separates.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/systems.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/entries.h"
#include "engine/store/tables/raw_texts.h"
#include "support/records.h"

namespace {

using testing::ElementsAre;
using testing::EndsWith;

const TMXLIST<Meas_Att_Expression_Object>& marks(const DrawnScore& drawn, int16_t measure,
                                                 int16_t staff = 1) {
    return drawn.measure(measure, staff).attached.list<Meas_Att_Expression_Object>();
}
ERECT mark(const DrawnScore& drawn, int16_t measure, int16_t staff = 1) {
    return GetRectOVPU(marks(drawn, measure, staff)[0].bounds);
}

std::string text_of(int16_t number) {
    return std::string(get_text(kExpressionText, NEWTEXTBLOCK(TextExprDef(number).text_block()).rawText));
}

// A wedge, 60 wide.
ShapeExpression new_wedge(uint16_t flags) {
    ShapeExpression wedge;
    wedge.exprFlags = flags;
    wedge.path.SetPathFloat(true);
    wedge.path.Append_st_startobject(0, 0);
    wedge.path.Append_st_linewidth(OFIX(224));
    wedge.path.Append_st_rlineto(OVPU(60), OVPU(12));
    wedge.path.Append_st_rlineto(OVPU(-60), OVPU(12));
    wedge.path.Append_st_stroke();
    wedge.path.Append_End();
    return wedge;
}

TEST(Expressions, StandAtTheirNotesAndTimesAndAClickFindsThem) {
    DrawnScore drawn(
        "4/4 \"Allegro\" | \"[A]\" | \"(B)\"\n"
        "treble: 4c5\"f\" 4d3\"pp\" 4g4\"dolce\" 4e6\"espr.\" | 4c5 4c5 \"mf\" 2c5 | 1c5\n"
        "treble: 4c5 4c5 2c5 | 4c5 4c5 \"mf\" 2c5 | 1c5");
    SetStaffPerc(1, 2, 60);
    drawn.draw_enlarged("expressions");
    const auto on_note = [&](int entry) { return drawn.item<Note_Att_Expression_Object>(entry); };
    EXPECT_NEAR(centre(on_note(0)), centre(drawn.notes(0)), 10);
    EXPECT_LT(on_note(0).top, drawn.cell().bottomLine);
    EXPECT_LT(on_note(1).top, drawn.notes(1).bottom);
    EXPECT_GT(on_note(2).bottom, drawn.cell().topLine);
    EXPECT_GT(on_note(3).bottom, drawn.notes(3).top);

    EXPECT_EQ(marks(drawn, 1, 2).count(), 0) << "a tempo stands over the top staff alone";
    EXPECT_NEAR(centre(mark(drawn, 3)), double(drawn.measure(3).cell.barlineX), 3);
    EXPECT_NEAR(double(mark(drawn, 3).right - mark(drawn, 3).left),
                double(mark(drawn, 3).top - mark(drawn, 3).bottom), 2);
    const ERECT small = mark(drawn, 2, 2), its_note = GetRectOVPU(drawn.measure(2, 2).entries[2].bounds);
    EXPECT_NEAR(centre(small), centre(its_note), 8);
    EXPECT_LT(small.right - small.left, 60);

    int found = 0;
    for (const IMTREPORT& cell : drawn.page.cells) {
        for (const auto& report : cell.attached.list<Meas_Att_Expression_Object>())
            found += drawn.finds(report, kReportExpression);
        for (const ENTREPORT& entry : cell.entries)
            for (const auto& report : entry.attached.list<Note_Att_Expression_Object>())
                found += drawn.finds(report, kReportExpression);
    }
    EXPECT_EQ(found, 9);
}

TEST(Expressions, OfAllStavesAreMovedOnOneAndLeftOutOnAnother) {
    DrawnScore drawn("4/4 \"rit.\"\ntreble: 2c5 2c5\ntreble: 2c5 2c5\ntreble: 2c5 2c5");
    MeasExprAssign assignment(1, 0);
    assignment.staffOrList = 0;
    assignment.assignFlags = kExpressionPlacedPerStaff;
    assignment.SaveExprAssign(1, 0);
    SEPARATES_DYNAMIC place;
    place.FindSEPARATES(1, 2, assignment.posID);
    place.set_offset(2048, 10);
    place.SaveSEPARATES(1, -1);
    STAFFSPEC third(3);
    third.staffOptions |= kStaffExpressionsOnlyForced;
    third.SaveStaffSpec(3);
    drawn.draw();
    EXPECT_EQ(mark(drawn, 1, 2).left - mark(drawn, 1).left, drawn.notes(1).left - drawn.notes(0).left);
    EXPECT_EQ(mark(drawn, 1, 2).top - drawn.measure(1, 2).cell.topLine,
              mark(drawn, 1).top - drawn.cell().topLine + 10);
    EXPECT_EQ(marks(drawn, 1, 3).count(), 0);
}

TEST(Expressions, OfASplitMeasureShowOnceAtTheirNoteAlsoInOneLine) {
    std::string music;
    for (int i = 0; i < 12; ++i) music += i % 5 == 1 ? "\"f\" 8d5 8e5 4f5 " : "8d5 8e5 4f5 ";
    DrawnScore drawn("24/4 \"[A]\"\ntreble: " + music);
    const int16_t places[] = {4096, 8192, 12288, 16384, 20480, 0};
    SaveArrayToOthers(kSplitPointsTag, 1, 0, places, sizeof places);
    MSPEC record(1);
    record.flags1 |= kHasSplitPoints;
    record.SaveMSPEC();
    support::space_music();
    for (const int16_t page : {1, 0}) {
        support::draw_page(drawn.page, page, 100, "split-expressions-" + std::to_string(page));
        EXPECT_EQ(drawn.page.cells.count() > 1, page == 1);
        std::multiset<int> shown;
        for (const IMTREPORT& piece : drawn.page.cells)
            for (const auto& report : piece.attached.list<Meas_Att_Expression_Object>()) {
                shown.insert(report.item);
                const ODU time(MeasExprAssign(1, report.item).horzOffset);
                if (time == 0) continue;
                const auto note = std::ranges::find(piece.entries, time, &ENTREPORT::elapsed);
                ASSERT_NE(note, piece.entries.end());
                EXPECT_NEAR(centre(GetRectOVPU(report.bounds)), centre(GetRectOVPU(note->bounds)), 10);
            }
        EXPECT_THAT(shown, ElementsAre(0, 1, 2, 3));
    }
}

TEST(Expressions, LoseOnlyTheOffsetWhoseReferenceChanged) {
    const support::Score score("4/4\ntreble: 2c5 \"f\" 4c5 \"p\" 4c5");
    MeasExprAssign moved(1, 0);
    moved.vertOffset = 9;
    moved.SaveExprAssign(1, 0);
    const TextExprDef before(moved.exprID);
    TextExprDef after = before;
    MeasExprAlign align = before.GetMeasExprAlign();
    align.type = kAtBarline;
    after.SetMeasExprAlign(align);
    kShapeExpressions.ClearManualPosIfDifferent(before, after, moved.exprID);
    EXPECT_EQ(MeasExprAssign(1, 0).horzOffset, 2048) << "a shape with its number is another expression";
    kTextExpressions.ClearManualPosIfDifferent(before, after, moved.exprID);
    EXPECT_EQ(MeasExprAssign(1, 0).horzOffset, 0);
    EXPECT_EQ(MeasExprAssign(1, 0).vertOffset, 9);
    EXPECT_EQ(MeasExprAssign(1, 1).horzOffset, 3072);
}

TEST(ShapeExpressions, OfOlderDocumentsCanBeBrackets) {
    DrawnScore drawn("4/4\ntreble: 2c5 \"f\" 2c5");
    const BRACKSPEC brace{.kind = kPianoBrace, .top = 24, .bottom = -120};
    ShapeExprDefPreR9 old(1);
    old.shape = SaveBracketList(0, &brace, 1), old.flags = kShapeIsBrackets;
    old.SaveShapeExpression(1);
    ShapeExprDefPreR9(1).converted().SaveShapeExpression(1);
    MeasExprAssign assignment(1, 0);
    assignment.exprID = 1;
    assignment.assignFlags |= kExpressionIsShape;
    assignment.SaveExprAssign(1, 0);
    drawn.draw_enlarged("bracket-expression");
    EXPECT_NEAR(double(mark(drawn, 1).right), double(drawn.notes(1).left), 8);
    EXPECT_NEAR(double(mark(drawn, 1).top - drawn.cell().topLine), 24, 2);
    EXPECT_NEAR(double(mark(drawn, 1).bottom - drawn.cell().topLine), -120, 2);
}

TEST(ShapeExpressions, StretchWithTheMusicUnlessTheyKeepTheirWidth) {
    DrawnScore drawn("4/4 | | |\ntreble: 2c5\"f\" 2c5 | \"f\" 2c5 2c5 | \"f\" 2c5 2c5 | 1c5");
    ShapeExpression kept = new_wedge(kShapeKeepsWidth), stretched = new_wedge(0);
    kept.SetNoteExprAlign({kCentredOnHeads, kExprCentre, 0, kAboveEntry, 0, 30});
    kept.measVertOffset = stretched.measVertOffset = 30;
    kept.SaveShapeExpression(1), stretched.SaveShapeExpression(2);
    NoteExprAssign{.exprID = 1}.SaveExprAssign(drawn.entry(0).entnum, 0);
    for (const int16_t measure : {2, 3}) {
        MeasExprAssign assignment(measure, 0);
        assignment.exprID = int16_t(measure - 1);
        assignment.assignFlags |= kExpressionIsShape;
        assignment.SaveExprAssign(measure, 0);
    }
    drawn.draw_enlarged("shape-expressions");
    EXPECT_NEAR(centre(drawn.item<Note_Att_Expression_Object>(0)), centre(drawn.notes(0)), 5);
    const double stretch = drawn.cell().stretch / 10000.;
    ASSERT_GT(stretch, 1.2);
    const auto width = [&](int16_t measure) {
        return double(mark(drawn, measure).right - mark(drawn, measure).left);
    };
    EXPECT_NEAR(width(2), 60, 8);
    EXPECT_NEAR(width(3), width(2) * stretch, 2);
    for (const int16_t measure : {2, 3}) {
        const ERECT wedge = mark(drawn, measure);
        EXPECT_NEAR(double(wedge.left), double(drawn.notes(0, measure).left), 4);
        EXPECT_TRUE(drawn.finds(marks(drawn, measure)[0], kReportExpression));
    }
}

TEST(ShapeExpressions, KeepTheirDescriptionAndTrustNoStoredCount) {
    const support::Score score("4/4\ntreble: 1r");
    ShapeExpression wedge = new_wedge(0);
    wedge.SetDescription("an accent of some length");
    wedge.playData = {{INT16_MAX, 1, 2, 3, 4, 5}};
    wedge.SaveShapeExpression(1);
    ShapeExprDef edited(1);
    edited.noteEntryOffset = 9;
    edited.SaveShapeExpression(1);
    ShapeExprDef::ConvertShapeExpressionAlignment_TmxR9b22();

    ShapeExpression copy(ShapeExpression::DuplicateShapeExpression(1));
    EXPECT_EQ(copy.description(), "an accent of some length");
    EXPECT_NE(copy.shape(), wedge.shape());
    EXPECT_TRUE(ShapeExpression::IsEquivalent(copy, ShapeExpression(1), false));
    ++copy.playData.words[5];
    EXPECT_FALSE(ShapeExpression::IsEquivalent(copy, ShapeExpression(1), false));
}

TEST(ShapeExpressions, CarryTheExecutableShapeThatTheyPlay) {
    const support::Score score("4/4\ntreble: 1r");
    EXECSHAPE curve;
    curve.shape = new_wedge(0).path.SaveShape(0), curve.step = 7;
    curve.SaveExecShape(3);
    ShapeExpression wedge = new_wedge(0);
    wedge.SetExprPlaySettings({.type = kPlayPressure, .value = 3, .hasExecShape = true});
    EXPECT_EQ(wedge.executable, curve);
    wedge.executable.step = 9;
    wedge.SaveShapeExpression(1);
    EXPECT_EQ(EXECSHAPE(3).step, 9);

    ShapeExpression copy(ShapeExpression::DuplicateShapeExpression(1));
    EXPECT_NE(copy.playValue, 3);
    EXPECT_TRUE(ShapeExpression::IsEquivalent(copy, ShapeExpression(1), false));
    copy.executable.step = 10;
    copy.SaveShapeExpressionThis();
    EXPECT_FALSE(ShapeExpression::IsEquivalent(copy, ShapeExpression(1), false));
    EXPECT_EQ(EXECSHAPE(3).step, 9);
}

TEST(TextExpressions, ACopyHasItsOwnTextAndGoesWithoutATrace) {
    const support::Score score("4/4 \"[A]\"\ntreble: 1r");
    TextExpression(1).SaveTextExpression();
    const std::string before = support::all_records();
    TextExpression copy(TextExpression::DuplicateTextExpression(1));
    EXPECT_TRUE(TextExpression::IsEquivalent(copy, TextExpression(1)));
    copy.SetCaretText("B");
    copy.SaveTextExpression();
    EXPECT_THAT(text_of(1), EndsWith("A"));
    EXPECT_THAT(text_of(2), EndsWith("B"));
    TextExpression::Delete(2);
    EXPECT_EQ(support::all_records(), before);
}

TEST(TextExpressions, AssignmentsFollowWhenAGapIsClosed) {
    const support::Score score("4/4 \"gone\" |\ntreble: 1c5 | 4c5\"one\" 4c5\"two\" \"three\" 2c5");
    const int16_t gone = MeasExprAssign(1, 0).exprID;
    MeasExprAssign::DeleteMeasExprAssigns(1);
    const std::string music = score.text();
    TextExpression::DeleteLibraryElementAndClose(gone);
    EXPECT_EQ(score.text(), music);
    EXPECT_FALSE(TextExprDef::Exist(4));
}

TEST(TextExpressions, OfOlderDocumentsGetCommandsForTheirSigns) {
    const support::Score score("4/4\ntreble: 1r");
    constexpr uint16_t kTwelvePoints = 0x0C01, kBracketsHide = 0x0200, kNoValue = 0xC000;
    const std::tuple<const char*, uint16_t, const char*> kCases[] = {
        {"p#", 0, "p^value()"},
        {"a^b #", kNoValue, "a^^b #"},
        {"a<b>c\\<", kBracketsHide, "a^nfx(128)b^nfx(0)c<"},
    };
    for (const auto& [old_text, flags, text] : kCases) {
        TextExpressionPreR9{{kTwelvePoints, 0, {}, flags}, old_text}.SaveTextExpression(1);
        TextExpressionPreR9 old;
        ASSERT_TRUE(old.LoadTextExpression(1));
        old.ConvertTextExpressionPreR9(1);
        TextExpression expected;
        expected.SetText({1, 12, 0}, text);
        expected.SaveTextExpression(2);
        EXPECT_EQ(text_of(1), text_of(2)) << old_text;
    }
}

TEST(TempoMarks, AreSharedSetTheStartAndLeaveOtherMarksAlone) {
    const support::Score score("4/4 | |\ntreble: \"p\" 1c5 | 1c5 | 1c5");
    SetupTamsorFonts();
    const int16_t first = SetTempoMark(1, 0, "", ODU(1536), 80);
    EXPECT_EQ(uDefTempo.beatsPerMinute, 80);
    const std::string records = support::all_records();
    EXPECT_THAT((std::array{SetTempoMark(4, 0, "", 0, 80), SetTempoMark(2, 0, "", 0, 19)}),
                ElementsAre(0, 0));
    EXPECT_EQ(support::all_records(), records);
    EXPECT_EQ(SetTempoMark(2, 0, "", ODU(1536), 80), first);
    EXPECT_NE(SetTempoMark(3, 0, "", ODU(1536), 120), first);
    EXPECT_EQ(uDefTempo.beatsPerMinute, 80);

    EXPECT_TRUE(RemoveTempoMarks(1) && RemoveTempoMarks(2));
    ExpressionDefinition words;
    words.LoadDefinition(kTextExpressionTag, SetTempoMark(1, 0, "Adagio", 0, 66));
    EXPECT_EQ(words.playValue, 0) << "words leave the tempo to the playback controls";
    EXPECT_EQ(uDefTempo.beatsPerMinute, 66);
    EXPECT_TRUE(RemoveTempoMarks(1));
    EXPECT_TRUE(MSPEC(1).flags2 & kHasMeasureExpressions);
    EXPECT_FALSE(MSPEC(2).flags2 & kHasMeasureExpressions);
}

}  // namespace
