#include <gmock/gmock.h>

#include "app/dialogs/answers.h"
#include "app/dialogs/focus.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/popups.h"
#include "app/editing/current_region.h"
#include "app/editing/region_highlight.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/music_view.h"
#include "app/tools/edition.h"
#include "app/tools/repeats/repeat_handles.h"
#include "app/tools/selection_table.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/playback/time/repeat_order.h"
#include "engine/records/staff_lists.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/score/pitch/clef_changes.h"
#include "engine/score/time/regions.h"
#include "engine/store/undo/edits.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/event.h"
#include "platform/robot.h"
#include "support/edit_checks.h"
#include "support/program.h"
#include "support/score_text.h"
#include "support/support.h"

using namespace platform;
using Script = DialogScripts::Script;

namespace {

class ClefsAndRepeats : public testing::Test {
protected:
    void write(const std::string& text) {
        ClearCurrentRegion();
        score.emplace(text, window.GetDocumentID());
        Edit edit(0);
        ApplyAutomaticSpacing(1, CountMeasures(), 0);
        recalc(kScoreStaves);
        edit.end();
        SetCurrentTool(TTID_Selection);
        ScaleMusicView(100);
        NewUpdateMusicView(0);
    }

    Point at(int16_t staff, int16_t measure) {
        run_waiting();
        view.page_cache();
        const IMTRACKER cell = GetIMTReport(find_imt(staff, measure, nullptr))->cell;
        return ToViewPoint(cell.CellToDevice({cell.x + cell.width / 2, cell.topLine - 60}));
    }
    Point handle(SelectionPattern pattern) {
        run_waiting();
        view.page_cache();
        const SELECTIONS* found = SelectTable().Find(pattern);
        EXPECT_TRUE(found);
        return found ? ToViewPoint(found->GetDevicePoint()) : Point();
    }

    // It must be one step, which undo takes back whole.
    void step(const std::function<void()>& act, std::vector<Script> answers = {}) {
        run_waiting();
        const std::string before = support::records_of_all_parts();
        const DialogScripts scripts(answers);
        act(), run_waiting();
        EXPECT_EQ(support::lost_by_edits(), "");
        ASSERT_FALSE(support::records_of_all_parts() == before);
        program.choose(command("undo"));
        EXPECT_TRUE(support::records_of_all_parts() == before);
        program.choose(command("redo"));
    }
    // From the context menu of these measures of the first staves.
    void choose(Command code, int16_t first, int16_t last, std::vector<Script> answers = {},
                int16_t staves = 1) {
        SelectRegion({});
        robot::click(view, at(1, first)), robot::click(view, at(staves, last), kShift);
        const Point place = at(1, first);
        step([&] { robot::click(view, place, kControl), robot::choose_command(code); }, answers);
    }
    std::string first_line() const { return score->text().substr(0, score->text().find('\n')); }

    support::Program program;
    DocumentWindow& window = Document::OpenDocument({}, kNewFromDefaults)->front_window();
    MusicView& view = window.GetMusicView();
    std::optional<support::Score> score;
};

Script filling(std::vector<int16_t> clicks, std::vector<std::pair<int16_t, std::string>> fields = {},
               std::string picture = "") {
    return [=](EDLG dialog) {
        for (const int16_t item : clicks) robot::click(*GetDlgItem(dialog, item)), run_waiting();
        for (const auto& [item, text] : fields) SetDlgItemText(dialog, item, text);
        if (!picture.empty()) dialog.form()->picture().save(support::picture_path(picture));
        press(dialog, 1);
    };
}

// So many clefs behind the one that is shown.
Script to_clef(int steps, const Script& then) {
    return [=](EDLG dialog) {
        SetDlgFocus(dialog, 5);
        for (int step = 0; step < steps; ++step) robot::press_key(kRightKey);
        run_waiting(), then(dialog);
    };
}

}  // namespace

TEST_F(ClefsAndRepeats, AClefHoldsAsFarAsTheDialogSays) {
    const struct {
        int16_t first, last;
        Script answer;
        const char* staves;
    } cases[] = {
        {3, 4, to_clef(3, filling({}, {}, "clef-dialog")),
         "1c4 | 1d4 | bass 1e4 | 1f4 | treble 1g4 | tenor 1a4\nalto: 1c4 | 1c4 | bass 1c4 | 1c4 | alto 1c4"},
        {4, 4, to_clef(3, filling({})),
         "1c4 | 1d4 | 1e4 | bass 1f4 | 1g4 | tenor 1a4\nalto: 1c4 | 1c4 | 1c4 | bass 1c4 | 1c4"},
        {1, 1, to_clef(3, filling({32}, {{36, "5"}})),
         "1c4 | 1d4 | 1e4 | 1f4 | bass 1g4 | 1a4\nalto: 1c4 | 1c4 | 1c4 | 1c4 | bass 1c4"},
        {1, 1, to_clef(3, filling({31}, {{33, "3"}, {35, "2"}})),
         "1c4 | bass 1d4 | 1e4 | treble 1f4 | 1g4 | tenor 1a4\nalto: 1c4 | bass 1c4 | 1c4 | alto 1c4 | 1c4"},
    };
    for (const auto& c : cases) {
        write(
            "4/4 | | | | |\ntreble: 1c4 | 1d4 | 1e4 | 1f4 | 1g4 | tenor 1a4\nalto: 1c4 | 1c4 | 1c4 | 1c4 | "
            "1c4");
        choose(command("xClS"), c.first, c.last, {c.answer}, 2);
        EXPECT_THAT(score->text(), testing::EndsWith(c.staves));
        EXPECT_TRUE(IsCurrentRegionValid());
    }
}

TEST_F(ClefsAndRepeats, ClefChangesInsideAMeasureAreMovedChangedAndDeletedByTheirHandles) {
    const StWholeEdition whole;
    write("4/4 |\ntreble: 4c4 bass 4c4 alto 4c4 treble 4c4 | 1c4");
    std::vector<CLEFENUM> clefs = LoadClefs(1, 1);
    clefs[2].flags |= kClefChangeHidden;
    SaveClefs(1, 1, clefs);
    SetCurrentTool(TTID_Clef);
    const Point bass = handle({.inci = 1});
    step([&] { robot::drag(view, bass, {bass.x - 6, bass.y}); });
    EXPECT_LT(LoadClefs(1, 1)[1].horzOffset, CLEFENUM::kPlace);
    program.picture("clef-handles");

    const Point alto = handle({.inci = 2});
    step([&] { robot::click(view, alto, kControl), robot::choose_command(command("xClC")); },
         {to_clef(1, filling({}))});
    EXPECT_THAT(score->text(), testing::EndsWith("4c4 bass 4c4 tenor 4c4 treble 4c4 | 1c4"));
    EXPECT_TRUE(LoadClefs(1, 1)[2].flags & kClefChangeHidden);
    robot::click(view, handle({.inci = 1})), robot::click(view, handle({.inci = 2}), kShift);
    step([&] { program.press(kDeleteKey); });
    EXPECT_THAT(score->text(), testing::EndsWith("treble: 4c4 4c4 4c4 treble 4c4 | 1c4"));
}

TEST_F(ClefsAndRepeats, ARegionIsSelectedByTypedPlaces) {
    const struct {
        Script answer;
        int16_t first, last;
        ODU from, to;
    } cases[] = {
        {filling({}), 1, 1, 0, kMeasureEnd},
        {filling({}, {{8, "0"}, {17, "2"}}), 2, 4, 0, kMeasureEnd},
        {filling({9, 18}, {{17, "2"}, {11, "3"}, {20, "2"}}, "select-region"), 1, 2, 2048, 2047},
        {filling({9, 18}, {{11, "-3"}, {20, "4"}}), 1, 1, 0, kMeasureEnd},
        {filling({9, 18}, {{8, "3"}, {17, "3"}, {11, "2"}, {20, "1"}}), 3, 3, 1535, 1535},
    };
    write("4/4 | | 6/8 |\ntreble:\nbass:");
    for (const auto& c : cases) {
        SelectRegion({});
        const DialogScripts scripts({c.answer, filling({})});
        for (int opened = 0; opened < 2; ++opened) {
            program.choose(command("SelR"));
            EXPECT_TRUE(GetCurrentRegion(false) ==
                        MakeRegion(GetViewStaffList(), 1, c.first, c.from, 1, c.last, c.to))
                << &c - cases << ' ' << opened;
        }
    }
}

TEST_F(ClefsAndRepeats, RepeatsAndEndingsAreMadePlayedAndDeleted) {
    write("4/4 | | | |\ntreble: 1c5 | 1d5 | 1e5 | 2f5 2e6 | 1g5\nbass:");
    choose(command("xRcs"), 1, 4);
    choose(command("xRc1"), 4, 4);
    EXPECT_EQ(first_line(), ": 4/4 C | | | 1. : | 2.");
    EXPECT_THAT(PlaybackRouteText(), testing::ContainsRegex("1[^0-9]+4[^0-9]+1[^0-9]+3[^0-9]+5"));
    const int16_t raised = RepeatEndingStart(4).openVert;
    EXPECT_GT(raised, 40);
    EXPECT_EQ(RepeatBack(4).openVert, raised);
    EXPECT_EQ(RepeatEndingStart(5).openVert, raised);
    program.picture("endings");

    SetCurrentTool(TTID_Repeat);
    robot::click(view, at(1, 1)), robot::click(view, at(2, 5), kShift);
    robot::click(view, handle({.tag = kBackwardBarElement, .data0 = kWholeRepeat}));
    program.picture("repeat-handles");
    EXPECT_EQ(SelectTable().CountSelectHandles(0, true), 2);
    step([&] { program.press(kDeleteKey); });
    EXPECT_EQ(first_line(), ": 4/4 C | | | 1. | 2.");

    choose(command("xMsR"), 2, 3, {filling({10}, {}, "repeat-dialog")});
    EXPECT_EQ(std::pair(RepeatBack(3).passNum, RepeatBack(3).target), std::pair(int16_t(2), int16_t(1)));
    choose(command("xMsR"), 2, 3, {filling({})});
    EXPECT_EQ(RepeatBack(3).target, 2);
    choose(command("xRrb"), 5, 5);
    choose(command("xRab"), 4, 5);
    EXPECT_EQ(RepeatEndingStart(5).openVert, raised);
    choose(command("xRda"), 1, 5);
    EXPECT_EQ(first_line(), "4/4 C | | | |");

    choose(command("xRc1"), 5, 5);  // nothing stands behind it
    EXPECT_THAT(PlaybackRouteText(), testing::ContainsRegex("1[^0-9]+5[^0-9]+1[^0-9]+4$"));
    choose(command("xRc1"), 4, 5);
    {
        const StUndoOff off;
        RepeatBack always(5);  // as in older scores
        always.SetRepeatTrigger(kRepeatEveryTime);
        always.SaveRepeatBack(5);
    }
    choose(command("xRda"), 4, 4);  // the bar without its bracket
    EXPECT_FALSE(MSPEC(5).flags2 & kHasEnding);
    EXPECT_THAT(PlaybackRouteText(), testing::ContainsRegex("1[^0-9]+5[^0-9]+1[^0-9]+5$"));
    choose(command("xRc1"), 5, 5);
    SetCurrentTool(TTID_Repeat);
    robot::click(view, handle({.tag = kEndingElement, .data0 = kEndingStartHook}));
    step([&] { program.press(kDeleteKey); });
    EXPECT_EQ(MSPEC(5).flags2 & (kHasEnding | kBackwardRepeat), kBackwardRepeat);
}

TEST_F(ClefsAndRepeats, ASecondEndingOnTheNextLineHasItsOwnHeight) {
    write("4/4 | |\ntreble: 1c5 | 1g6 | 1c5");
    MSPEC third(3);
    third.flags2 |= kSystemBreak, third.SaveMSPEC();
    recalc(kScoreStaves), NewUpdateMusicView(0);
    choose(command("xRc1"), 2, 2);
    EXPECT_GT(RepeatEndingStart(2).openVert, 60);
    EXPECT_EQ(RepeatEndingStart(3).openVert, 0);
}

TEST_F(ClefsAndRepeats, ALongRestEndsAtANewRepeatBar) {
    write("4/4 | | | | |\ntreble:");
    SelectRegion(MakeStackRegion(kScoreStaves, 1, 6)), program.choose(command("MMCr"));
    SelectRegion(MakeStackRegion(kScoreStaves, 1, 3));
    step([] { DoMenuCommand(command("xRbr")); });
    EXPECT_TRUE(MULTIMEASREST::Exist(4));
    SetCurrentTool(TTID_Repeat);
    robot::click(view, handle({.cmper1 = 3}));
    step([&] { program.press(kDeleteKey); });
    EXPECT_FALSE(MSPEC(3).HasBackwardRepeatBar());
}

TEST_F(ClefsAndRepeats, TheNumberStaysWhenAnEndingsHookIsDragged) {
    const StWholeEdition whole;
    for (const bool individual : {false, true}) {
        write("4/4 | |\ntreble: 1c5 | 1d5 | 1e5\nbass:");
        choose(command("xRc1"), 2, 2);
        const auto part = [&](RepeatPart part, uint16_t staff = 1) {
            return handle({.cmper1 = 3, .cmper2 = staff, .data0 = part});
        };
        SetCurrentTool(TTID_Repeat);
        const Point hook = part(kEndingStartHook), number = part(kEndingNumber),
                    below = part(kEndingStartHook, 2);
        if (individual)
            step([&] { robot::click(view, hook, kControl), robot::choose_command(command("xRip")); });
        SelectRegion({}), SetCurrentTool(TTID_Selection);
        step([&] { robot::drag(view, {hook.x + 1, hook.y - 2}, {hook.x + 7, hook.y - 7}); });
        SetCurrentTool(TTID_Repeat);
        EXPECT_NEAR(part(kEndingStartHook).x, hook.x + 6, 1);
        EXPECT_NEAR(part(kEndingStartHook).y, hook.y - 5, 1);
        EXPECT_NEAR(part(kEndingStartHook, 2).x, below.x + (individual ? 0 : 6), 1);
        EXPECT_NEAR(part(kEndingNumber).x, number.x, 1);
        EXPECT_NEAR(part(kEndingNumber).y, number.y, 1);

        robot::click(view, part(kEndingNumber));
        step([&] { program.press(kKeypadClearKey); });
        EXPECT_NEAR(part(kEndingStartHook).x, hook.x, 1);
    }
}

TEST_F(ClefsAndRepeats, TextRepeatsOfOneKindAreDraggedAndDeletedEachAlone) {
    const StWholeEdition whole;
    write("4/4 |\ntreble: 1c5 | 1d5");
    Edit edit(0);
    TextRepeatDef words;
    words.fontSize = 12;
    words.SaveTextRepeatDef(1), TextRepeatDef::SaveText(1, "Fine");
    TextRepeatAssign text;
    text.defNum = 1, text.repFlags = kRepeatPlacedPerStaff, text.vertOffset = 48;
    for (; text.horzOffset < 600; text.horzOffset += 200) text.SaveTextRepeatAssign(2, -1);
    MSPEC record(2);
    record.flags2 |= kHasTextRepeats, record.SaveMSPEC();
    edit.end();
    NewUpdateMusicView(0);

    SetCurrentTool(TTID_Repeat);
    const Point third = handle({.inci = 2});
    SetCurrentTool(TTID_Selection);
    step([&] { robot::drag(view, {third.x + 8, third.y - 3}, {third.x + 8, third.y - 23}); });
    SetCurrentTool(TTID_Repeat);
    robot::click(view, handle({.inci = 1}));
    step([&] { program.press(kDeleteKey); });
    EXPECT_EQ(TextRepeatAssign::CountLogIncis(2), 2);
    EXPECT_NEAR(handle({.inci = 0}).y, third.y, 1);
    EXPECT_NEAR(handle({.inci = 1}).y, third.y - 20, 1);
}
