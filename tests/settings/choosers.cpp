#include <gmock/gmock.h>

#include "app/dialogs/answers.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/list_boxes.h"
#include "app/settings/choosers/font_dialog.h"
#include "app/settings/choosers/selection_cells.h"
#include "app/settings/choosers/selection_dialog.h"
#include "app/settings/choosers/selection_grid.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "engine/engraving/expressions/shape_expression.h"
#include "engine/engraving/expressions/text_expression.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/score/chords/fret_group.h"
#include "engine/score/chords/fret_presets.h"
#include "engine/score/marks/line_styles.h"
#include "engine/score/marks/metatools.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/undo_commands.h"
#include "engine/text/style_mask.h"
#include "engine/utility/texts/texts.h"
#include "platform/controls/drawn.h"
#include "platform/controls/form.h"
#include "platform/controls/list.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/fonts.h"
#include "platform/drawing/images.h"
#include "platform/event.h"
#include "platform/robot.h"
#include "platform/windows/look.h"
#include "support/program.h"
#include "support/score_text.h"
#include "support/support.h"
#include "texts/10245-fretted-instruments.h"

using namespace platform;
using testing::ElementsAre;

namespace {

enum { kOk = 1, kCancel, kChoices };
enum { kSize = 4, kFixedSize, kBoldBox, kItalicBox, kTracking = 11 };
enum { kDuplicate = 7, kMoveUp, kMoveDown };

class Choosers : public testing::Test {
protected:
    Choosers() { SetupTamsorFonts(); }

    static void picture(EDLG dialog, const std::string& name) {
        run_waiting();
        dialog.form()->picture().save(support::picture_path(name));
    }
    static void type(std::u32string_view text) { robot::type(text), run_waiting(); }
    static void key(uint16_t code) { robot::press_key(code), run_waiting(); }
    static std::string font_name(EDLG dialog) {
        return GetListBoxString(dialog, kChoices, GetListBoxSelection(dialog, kChoices));
    }
    static SelectionGrid& grid(EDLG dialog) {
        run_waiting();
        return static_cast<SelectionGrid&>(*item_as<DrawnControl>(dialog, kChoices)->view());
    }
    static void click(EDLG dialog, int index, uint16_t modifiers = 0, int clicks = 1) {
        const Rect cell = grid(dialog).CellOf(index);
        robot::click(grid(dialog), {cell.left + 5, cell.top + 5}, modifiers, clicks);
        run_waiting();
    }

    support::Program program;
    support::Score score{"4/4\ntreble: 4c5\"dolce\"[Cm7] 4d5\"mf\"[Dmaj7] 4e5\"cresc.\"[E7b9] 4f5\"rit.\"",
                         Document::OpenDocument({}, kNewFromDefaults)->front_window().GetDocumentID()};
};

}  // namespace

TEST_F(Choosers, AFontIsFoundByTypingAndEntersTheDocumentOnlyOnOk) {
    const int16_t missing = AddOrvenaFontName("Lost Letters", 1);
    const uint16_t last = HighestOrvenaFontCmper();
    const auto find_mono = [](EDLG dialog) {
        EXPECT_EQ(font_name(dialog), "Lost Letters");
        EXPECT_GT(GetListBoxCount(dialog, kChoices), int(font_families().size()));
        type(U"Lib");
        EXPECT_EQ(font_name(dialog), "Liberation Mono");
        EXPECT_EQ(GetDlgItemText(dialog, kSize), "12") << "letters don't reach the field";
        key(kDownKey), key(kUpKey), type(U"30"), press(dialog, kItalicBox);
    };
    const DialogScripts scripts({[&](EDLG dialog) { find_mono(dialog), press(dialog, kCancel); },
                                 [&](EDLG dialog) {
                                     find_mono(dialog), picture(dialog, "font-dialog"), type(U"0"),
                                         press(dialog, kOk);
                                 }});
    ORVENAFONT font{missing, 0, kFontBold};
    EXPECT_FALSE(FontDialog(nullptr, &font));
    EXPECT_EQ(font, (ORVENAFONT{missing, 0, kFontBold}));
    EXPECT_EQ(HighestOrvenaFontCmper(), last);

    EXPECT_TRUE(FontDialog(nullptr, &font));
    EXPECT_EQ(GetOrvenaFontName(font.id), "Liberation Mono");
    EXPECT_EQ(font.size, 255);
    EXPECT_EQ(font.effects, kFontBold | kFontItalic);
}

TEST_F(Choosers, OfSeveralTextsOnlyWhatAPersonSetsIsChosen) {
    TEXTSTYLE style{.font = {1, 14, kFontBold}};
    TEXT_STYLE_MASK same, chosen;
    same.set(kStyleFont).set(kStyleBold).set(kStyleSize);
    const DialogScripts scripts({[](EDLG dialog) {
        run_waiting();
        const ListControl& list = *item_as<ListControl>(dialog, kChoices);
        const int middle = (list.top_row() + list.end_row() - 1) / 2;
        SetListBoxSelection(dialog, kChoices, middle);
        for (int tries = 0; tries < 2 && !font_name(dialog).empty(); ++tries)
            robot::click(list), run_waiting();
        EXPECT_EQ(font_name(dialog), "") << "a click on the selected font";
        press(dialog, kBoldBox);
        SetDlgItemText(dialog, kSize, ""), SetDlgItemText(dialog, kTracking, "-20");
        picture(dialog, "font-dialog-mixed"), press(dialog, kOk);
    }});
    ASSERT_TRUE(CommonFontDialog(nullptr, &style, "", &same, &chosen, false, true, true, false));
    EXPECT_EQ(chosen, TEXT_STYLE_MASK().set(kStyleBold).set(kStyleTracking));
    EXPECT_EQ(style, (TEXTSTYLE{.font = {1, 14, 0}, .tracking = -20}));
}

TEST_F(Choosers, ACharacterIsTypedWalkedToOrClicked) {
    const DialogScripts scripts({
        [](EDLG dialog) {
            run_waiting(), type(U"f"), key(kRightKey), key(kLeftKey), picture(dialog, "symbols-music");
            key(kReturnKey);
        },
        [](EDLG dialog) {
            run_waiting(), key(kEndKey), set_dark(true), picture(dialog, "symbols-text"), set_dark(false);
            click(dialog, 250, 0, 2);
        },
    });
    uint8_t character = 207;
    EXPECT_TRUE(SYMBOL_dialog(nullptr, &character, {kMusicFontID, 24, 0}));
    EXPECT_EQ(character, 'f');
    EXPECT_TRUE(SYMBOL_dialog(nullptr, &character, {1, 12, 0}));
    EXPECT_EQ(character, 250);
}

TEST_F(Choosers, WithoutDefinitionsNothingCanBeChosen) {
    SweepDeleteOthers(kArticulationTag);
    const DialogScripts scripts({[](EDLG dialog) {
        EXPECT_EQ(grid(dialog).count(), 0);
        EXPECT_FALSE(IsDlgItemEnabled(dialog, kOk));
        key(kDownKey), key(kEndKey), click(dialog, 0, 0, 2), key(kReturnKey), key(kEscapeKey);
    }});
    int16_t number = 3;
    EXPECT_FALSE(ArticulationSelectionDialog(nullptr, &number, nullptr, false));
    EXPECT_EQ(number, 3);
}

TEST_F(Choosers, TextExpressionsAreMovedAndDuplicatedWithTheirUses) {
    const std::string music = score.text();
    METADYNAM(2, true).SaveMetaToolRecord('M');
    const DialogScripts scripts({[](EDLG dialog) {
        click(dialog, 1), click(dialog, 2, kShift), press(dialog, kMoveDown);
        EXPECT_THAT(grid(dialog).selected(), ElementsAre(2, 3));
        EXPECT_FALSE(IsDlgItemEnabled(dialog, kMoveDown) || IsDlgItemEnabled(dialog, kOk));
        press(dialog, kDuplicate);
        EXPECT_THAT(grid(dialog).selected(), ElementsAre(4, 5));
        picture(dialog, "selection-text-expressions");
        click(dialog, 5, kCommand), robot::click(*GetDlgItem(dialog, kOk));
    }});
    bool text = true;
    EXPECT_EQ(SelectStaffExpression(nullptr, 0, text), 5);
    EXPECT_TRUE(TextExpression::IsEquivalent(TextExpression(5), TextExpression(3)));
    EXPECT_EQ(METADYNAM::SearchForMetaTool(3, true), 'M');
    EXPECT_EQ(score.text(), music);
    TamsorUndo();
    EXPECT_FALSE(TextExpression::Exist(5));
    EXPECT_EQ(METADYNAM::SearchForMetaTool(2, true), 'M');
}

TEST_F(Choosers, FretboardsOfAnotherSuffixAreShownAndCopied) {
    enum { kFretboards = 13, kCopyFretboards };
    for (const uint16_t number : {kMinorFretGroups, uint16_t(2), uint16_t(2)})
        KCFretGroup().SaveFretGroup(number, -1);
    const DialogScripts scripts({
        [](EDLG target) {
            EXPECT_EQ(grid(target).count(), 0);
            press(target, kCopyFretboards);
            EXPECT_EQ(grid(target).count(), 2);
            click(target, 1, 0, 2);
        },
        [](EDLG suffixes) {
            EXPECT_EQ(grid(suffixes).count(), 2) << "plain minor, and the one that has groups";
            click(suffixes, 1), press(suffixes, kFretboards), press(suffixes, kOk);
        },
        [](EDLG shown) {
            EXPECT_EQ(grid(shown).count(), 2);
            press(shown, kOk);
        },
    });
    CreateEditFretboardCallbackData data;
    data.chord.suffix = 1;
    int16_t group = 0;
    EXPECT_TRUE(SelectionDialog(nullptr, kChooseFretboardTitle, nullptr, kFretGroupTag, kAnyShape, nullptr,
                                &group, data));
    EXPECT_EQ(group, 2);
}

TEST_F(Choosers, EachKindIsDrawnWithinItsCell) {
    EGraphicsPath wide;
    wide.Append_st_startobject(-5000.f, 900.f), wide.Append_st_linewidth(OFIX(3000));
    wide.Append_st_ellipse(4000.f, 700.f), wide.Append_st_stroke(), wide.Append_End();
    const int16_t shape = wide.SaveShape(0);
    const std::pair<int16_t, int> cases[] = {{kSelectArrowhead, 0},      {kSelectArrowhead, 3},
                                             {kSelectStemConnection, 0}, {kChordSuffixTag, 2},
                                             {kChordSuffixTag, 3},       {kShapeTag, shape},
                                             {kLineStyleTag, 1},         {kTextExpressionTag, 2},
                                             {kFretGroupTag, 1},         {kChordSuffixTag, kMinorFretGroups},
                                             {kShapeExpressionTag, 40}};
    CreateBoards(ChordAssign(), 'a');
    const BRACKSPEC brace{kPianoBrace};
    ShapeExprDef of_brackets;
    of_brackets.exprFlags = kShapeIsBrackets, of_brackets.content = SaveBracketList(0, &brace, 1);
    of_brackets.SaveShapeExpression(40);
    SSLINESTYLE dashed;
    dashed.set_dashed(OFIX(200), OFIX(900), OFIX(600)), dashed.SaveSmartShapeLineStyle(1);

    constexpr int kWidth = 120, kHeight = 70, kAround = 10;
    Image all(kWidth * int(std::size(cases)), kHeight);
    Canvas(all).fill_rectangle({0, 0, double(all.width()), kHeight}, kWhite);
    for (int left = 0; const auto& [kind, number] : cases) {
        const Rect cell{left + kAround + 0., kAround, left + kWidth - kAround + 0., kHeight - kAround};
        {
            Canvas canvas(all);
            EXPECT_TRUE(
                DrawObjectInRect(canvas, uint16_t(number), kind, cell, CreateEditFretboardCallbackData()));
        }
        int inside = 0, outside = 0;
        for (int x = left; x < left + kWidth; ++x)
            for (int y = 0; y < kHeight; ++y)
                (cell.contains({x + .5, y + .5}) ? inside : outside) += all.dot(x, y).red < 200;
        EXPECT_GT(inside, 10) << kind;
        EXPECT_EQ(outside, 0) << kind;
        left += kWidth;
    }
    all.save(support::picture_path("selection-cells"));
}
