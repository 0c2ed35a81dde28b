// The dialogs in which expressions are made and edited, as the selection dialog opens them.
#include <gmock/gmock.h>

#include "app/dialogs/dialog.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/popups.h"
#include "app/settings/choosers/asks.h"
#include "app/settings/expressions/playback_data_dialog.h"
#include "engine/engraving/expressions/shape_expression.h"
#include "engine/engraving/expressions/text_expression.h"
#include "engine/records/tags.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/undo_commands.h"
#include "platform/controls/form.h"
#include "platform/controls/tabs.h"
#include "platform/drawing/images.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "platform/texts.h"
#include "support/support.h"
#include "texts/10007-expressions.h"
#include "tools/region_test.h"

using namespace platform;
using testing::EndsWith;
using Script = DialogScripts::Script;

namespace {

constexpr int16_t kOk = 1, kCancel = 2, kTabs = 3;

void save_designer(EDLG dialog, const std::string& name) {
    run_waiting();
    dialog.form()->picture().save(support::picture_path("designer-" + name));
}

// Pages count from 1.
void turn_to(EDLG dialog, int page, const std::string& picture = "") {
    item_as<TabsControl>(dialog, kTabs)->set_value(page);
    press(dialog, kTabs);
    if (!picture.empty()) save_designer(dialog, picture);
}

class ExpressionDesigners : public RegionTest {
protected:
    ExpressionDesigners() {
        write("4/4 |\ntreble: 4c5\"dolce\" 4d5 4e5 4f5 | 1r");
        Edit edit(0);
        TextExpression words(1);
        words.SetExprPlaySettings(kPedal);
        words.SaveTextExpression();
        edit.end();
    }

    static std::string last_step() {
        std::string name;
        GetUndoString(name);
        return name;
    }

    // Selects the first text expression and presses Edit.
    std::string edit_words(const Script& designer) {
        const Script selection = [](EDLG dialog) { press(dialog, 6), press(dialog, kCancel); };
        return step(
            [] {
                int16_t number = 1;
                bool text = true;
                CreateEditExprData data;
                SelectionDialog(nullptr, kExpressionSelectionTitle, &text, kShapeExpressionTag, kAnyShape,
                                CreateEditShapeExpressionCallback, &number, &data);
            },
            {selection, designer});
    }
    std::string edit_shape(int16_t& number, const std::vector<Script>& designer) {
        return step([&] { CreateEditShapeExpressionCallback(nullptr, &number, kAnyShape, {}); }, designer);
    }

    static constexpr ExprPlay kPedal{.type = kPlayController, .value = 90, .second = 64, .hasSecond = true};
};

}  // namespace

TEST_F(ExpressionDesigners, AVisitToThePlaybackPageChangesNothing) {
    const std::string before = last_step();
    for (const bool accepts : {false, true}) {
        const std::string step = edit_words([=](EDLG dialog) {
            robot::press_key(kHomeKey), robot::type(U"molto "), run_waiting();
            save_designer(dialog, "text");
            turn_to(dialog, 2, "playback"), turn_to(dialog, 1);
            save_designer(dialog, "text-again");
            press(dialog, accepts ? kOk : kCancel);
        });
        EXPECT_EQ(step, accepts ? "Undo Edit Definition" : "");
        EXPECT_EQ(last_step() == before, !accepts);
        const TextExpression stored(1);
        EXPECT_EQ(stored.text.GetPlainText(0, stored.text.length()), accepts ? "molto dolce" : "dolce");
        EXPECT_EQ(stored.GetExprPlaySettings(), kPedal);
    }
}

TEST_F(ExpressionDesigners, ThePlaybackPageKeepsWhatItShowsInexactly) {
    constexpr ExprPlay kSettings[] = {{kPlayTempo, 90, 700, 3, false, true},
                                      {kPlayTempo, 90},
                                      {kPlayMidiData, 2},
                                      {kPlayFromZero, 0},
                                      {kPlaySwing, 777},
                                      {kPlayFromList, 5, 99},
                                      {kPlayPatch, 0x0B07, 0x0203},
                                      {kPlayPitchWheel, 9000},
                                      {kPlayPressure, 4, 0, 0, true},
                                      {PP_TYPE(99), -7, 8, 0, false, true}};
    for (const ExprPlay& play : kSettings) {
        Edit edit(0);
        TextExpression words(1);
        words.SetExprPlaySettings(play), words.SaveTextExpression();
        edit.end();
        const std::string picture = "playback-" + std::to_string(play.type);
        EXPECT_EQ(edit_words([&](EDLG dialog) { turn_to(dialog, 2, picture), press(dialog, kOk); }), "")
            << picture;
    }
}

TEST_F(ExpressionDesigners, ATempoIsMadeAndTakenBack) {
    constexpr int16_t kPage = 9;
    enum { kIsTempo = kPage + 3, kBeat = kPage + 6, kValue = kPage + 22 };
    const auto set = [](int16_t beat, const char* value) {
        return [=](EDLG dialog) {
            turn_to(dialog, 2), press(dialog, kIsTempo);
            SetTamsorPopupByIndex(dialog, kBeat, beat), SetDlgItemText(dialog, kValue, value);
            save_designer(dialog, "tempo"), press(dialog, kOk);
        };
    };
    edit_words(set(7, "66"));
    EXPECT_EQ(TextExpression(1).GetExprPlaySettings(),
              (ExprPlay{.type = kPlayTempo, .value = 66, .second = 1536, .hasSecond = true}));
    edit_words(set(7, "0"));
    EXPECT_EQ(TextExpression(1).GetExprPlaySettings(), ExprPlay());
}

TEST_F(ExpressionDesigners, AShapeMovesWhereItIsUsedOnlyWhenAPersonAgrees) {
    constexpr int16_t kOnScreenOnly = 12, kOnNotes = 57, kInMeasures = 80, kPoint = 11, kHeight = 15;
    int16_t number = 0;
    const Script make = [&](EDLG dialog) {
        save_designer(dialog, "shape");
        turn_to(dialog, 3), SetTamsorPopupByIndex(dialog, kOnNotes + kPoint, 3);
        SetTamsorPopupByIndex(dialog, kOnNotes + kHeight, 6), save_designer(dialog, "on-notes");
        turn_to(dialog, 4, "in-measures"), press(dialog, kOk);
    };
    EXPECT_THAT(edit_shape(number, {make}), EndsWith("Create Definition"));
    const ShapeExprDef made(number);
    EXPECT_TRUE(made.has(kHasOwnShape));
    EXPECT_EQ(made.noteAlignType, kAtMainHeadLeft);
    EXPECT_EQ(made.noteVertRef, kAboveEntry);

    // The same number as that of the text on a note isn't a use.
    const auto move = [&](EDLG dialog) {
        turn_to(dialog, 4), SetTamsorPopupByIndex(dialog, kInMeasures + kPoint, 2), press(dialog, kOk);
    };
    EXPECT_THAT(edit_shape(number, {move}), EndsWith("Edit Definition"));
    {
        Edit edit(0);
        MeasExprAssign assignment;
        assignment.exprID = number, assignment.horzOffset = 50, assignment.assignFlags = kExpressionIsShape;
        assignment.CreateExprAssignAndUpdateMeasFlag(1);
        edit.end();
    }
    const auto move_back = [&](EDLG dialog) {
        turn_to(dialog, 4), SetTamsorPopupByIndex(dialog, kInMeasures + kPoint, 1), press(dialog, kOk);
        if (dialog.form()) press(dialog, kCancel);
    };
    const auto answer = [](int16_t button) {
        return [=](EDLG dialog) { save_designer(dialog, "warning"), press(dialog, button); };
    };
    EXPECT_EQ(edit_shape(number, {move_back, answer(kCancel)}), "") << "and Cancel asks nothing";
    EXPECT_THAT(edit_shape(number, {move_back, answer(kOk)}), EndsWith("Edit Definition"));
    EXPECT_EQ(ShapeExprDef(number).measAlignType, kAtTime);
    EXPECT_EQ(MeasExprAssign(1, 0).horzOffset, 0) << "it hangs on another point now";

    // On notes, only what was declined stays as it was.
    {
        Edit edit(0);
        int32_t entry = 0;
        int16_t inci = 0;
        ASSERT_TRUE(NoteExprAssign::Sweep(entry, inci));
        NoteExprAssign assignment;
        assignment.exprID = number;
        assignment.SaveExprAssign(entry, inci);
        edit.end();
    }
    const auto move_on_notes = [&](EDLG dialog) {
        press(dialog, kOnScreenOnly), turn_to(dialog, 3);
        SetTamsorPopupByIndex(dialog, kOnNotes + kPoint, 1), press(dialog, kOk);
    };
    EXPECT_THAT(edit_shape(number, {move_on_notes, answer(kCancel)}), EndsWith("Edit Definition"));
    EXPECT_TRUE(ShapeExprDef(number).has(kShapeOnScreenOnly));
    EXPECT_EQ(ShapeExprDef(number).noteAlignType, kAtMainHeadLeft);
}

TEST_F(ExpressionDesigners, PlaybackDataAreBytes) {
    PLAYDUMP data{{2, 0x90, 9, 0xAB, 7, 8}};
    for (const int16_t button : {kCancel, kOk}) {
        const DialogScripts scripts({[=](EDLG dialog) {
            EXPECT_EQ(GetDlgItemText(dialog, 8) + GetDlgItemText(dialog, 9), "$09$AB");
            SetDlgItemText(dialog, 7, "$1FE"), SetDlgItemText(dialog, 8, "10");
            save_designer(dialog, "data"), press(dialog, button);
        }});
        EXPECT_EQ(PlaybackDataDumpDialog(nullptr, data), button == kOk);
    }
    EXPECT_EQ(data, (PLAYDUMP{{2, 0xFE, 10, 0xAB, 7, 8}}));
}
