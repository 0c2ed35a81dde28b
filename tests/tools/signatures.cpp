#include "app/editing/measures/signatures.h"

#include <gmock/gmock.h>

#include <thread>

#include "app/dialogs/answers.h"
#include "app/dialogs/items/items.h"
#include "app/editing/current_region.h"
#include "app/editing/region_highlight.h"
#include "app/settings/signatures/composite_dialog.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/music_view.h"
#include "app/tools/edition.h"
#include "app/tools/selection_table.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/measures/own_key_and_metre.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/regions.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/undo/edits.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/robot.h"
#include "support/edit_checks.h"
#include "support/program.h"
#include "support/score_text.h"
#include "support/support.h"

using namespace platform;

namespace {

class Signatures : public testing::Test {
protected:
    // With a linked part for the first staff.
    void write(const std::string& text, int pickup = 0) {
        ClearCurrentRegion();
        view.SetCurrentOrvenaPart(0);
        score.emplace(text, window.GetDocumentID());
        Edit edit(0);
        KCPartDefinition().SavePartDefinition(1);
        if (const StCurrentPart part(1); true)
            INSTUSED{.staff = 1, .separation = 0}.Save(kScoreStaves, -1, false);
        SetPickup(pickup);
        ApplyAutomaticSpacing(1, CountMeasures(), 0);
        recalc(kScoreStaves);
        edit.end();
        SetCurrentTool(TTID_Selection);
        NewUpdateMusicView(0);
    }

    Point at(int16_t measure) {
        run_waiting();
        view.page_cache();
        const IMTRACKER cell = GetIMTReport(find_imt(1, measure, nullptr))->cell;
        return ToViewPoint(cell.CellToDevice({cell.x + 4, cell.topLine - 84}));
    }

    // From the context menu of these measures of the first staff. One undo must bring back every record.
    void choose(Command code, int16_t first, int16_t last) {
        robot::click(view, at(first)), robot::click(view, at(last), kShift);
        run_waiting();
        const std::string before = support::records_of_all_parts();
        robot::click(view, at(first), kControl), robot::choose_command(code);
        run_waiting();
        EXPECT_EQ(support::lost_by_edits(), "");
        program.choose(command("undo"));
        EXPECT_TRUE(support::records_of_all_parts() == before);
        program.choose(command("redo"));
    }

    // Presses keys in the dialog, and then Return.
    DialogScripts::Script typing(std::string keys, std::string picture) {
        return [=, this](EDLG dialog) {
            program.type(keys);
            dialog.form()->picture().save(support::picture_path(picture));
            robot::press_key(kReturnKey);
        };
    }

    support::Program program;
    DocumentWindow& window = Document::OpenDocument({}, kNewFromDefaults)->front_window();
    MusicView& view = window.GetMusicView();
    std::optional<support::Score> score;
};

}  // namespace

TEST_F(Signatures, FromTheMenuHoldOverTheSelectionOrUpToTheNextChange) {
    const struct {
        Command code;
        int16_t first, last;
        const char *before, *after;
        int pickup = 0;
    } cases[] = {
        {command("xKDM"), 1, 1, "4/4 | | F\ntreble: 4c4 4e4 4f#4 4g4 | 1c5 | 1f4",
         "4/4 D | | F\ntreble: 4d4 4f#4 4g#4 4a4 | 1d5 | 1f4"},
        {command("xKGM"), 2, 3, "4/4 | | |\ntreble: 1c4~ | 1~c4~ | 1~c4~ | 1~c4",
         "4/4 C | G | | C\ntreble: 1c4 | 1g3~ | 1~g3 | 1c4"},
        {command("xT34"), 2, 3, "4/4 | | |\ntreble: 2c5 2d5~ | 2~d5 4e5 4f5 | 1g5 | 1a5",
         "4/4 C | 3/4 | | | 4/4\ntreble: 2c5 2d5~ | 2~d5 4e5 | 4f5 2g5~ | 2~g5 4r | 1a5"},
        {command("xT34"), 1, 1, "4/4 | | | |\ntreble: 4c5 | | 4d5",
         "3/4 C | | | |\ntreble: 4c5 4r 4r | | 4r 4r 4d5"},
        {command("xT44"), 1, 1, "2/4 | | |\ntreble: 2c5 | 2d5 | 2e5", "4/4 C | |\ntreble: 2c5 2d5 | 2e5 2r"},
        {command("xT24"), 1, 1, "4/4 |\ntreble: 4g4 | 2c5 2d5", "2/4 C | |\ntreble: 4g4 | 2c5 | 2d5", 1024},
        {command("xT34"), 1, 1, "4/4\ntreble: 4c5> 4d5 4e5 4f5.\n  shapes: slur 1.2-1.4\n  verse 1: a b c d",
         "3/4 C |\ntreble: 4c5> 4d5 4e5 | 4f5. 4r 4r\n  shapes: slur 1.2-2.1\n  verse 1: a b c d"},
        {command("xT34"), 1, 1,
         "4/4 |\ntreble: 4c5 4d5 4e5 4f5 | 4g5 \"p\" 4a5 4g5 4e5\n  shapes: crescendo 1.2-2.2\nbass: 1c3 | "
         "\"f\" 1d3\n"
         "  shapes: 8vb 1.1-1.2",
         "3/4 C | |\ntreble: 4c5 4d5 4e5 | 4f5 4g5 \"p\" 4a5 | 4g5 4e5 4r\n  shapes: crescendo 1.2-2.3\n"
         "bass: 2.c3~ | 4~c3 \"f\" 2d3~ | 2~d3 4r\n  shapes: 8vb 1.1-2.2"},
    };
    for (const auto& c : cases) {
        write(c.before, c.pickup);
        choose(c.code, c.first, c.last);
        EXPECT_EQ(support::Score::text(), c.after) << c.before;
    }
}

TEST_F(Signatures, ChosenInAPartReachEveryStaffAndLayer) {
    write("4/4\ntreble: 1c5\nalto: 1c4\n  layer 2: 1g3\nbass: 1c3");
    view.SetCurrentOrvenaPart(1);
    choose(command("xT24"), 1, 1);
    choose(command("xKDM"), 1, 1);
    view.SetCurrentOrvenaPart(0);
    EXPECT_EQ(support::Score::text(),
              "2/4 D |\ntreble: 2d5~ | 2~d5\nalto: 2d4~ | 2~d4\n  layer 2: 2a3~ | 2~a3\nbass: 2d3~ | 2~d3");
}

TEST_F(Signatures, OfAStaffAreItsOwnOnlyWhereItHasThatKind) {
    write("4/4 |\ntreble: 1c5\nbass: 1c3");
    STAFFSPEC staff(1, 0, 0);
    staff.staffOptions |= kStaffHasOwnKey;
    staff.SaveStaffSpec(1);
    UpdateFloatKeyAndTimeRecords(1, 1, 2);
    choose(command("xKDM"), 1, 1);
    choose(command("xT22"), 1, 1);
    EXPECT_EQ(GetKeySig(1, 2), 2);
    EXPECT_EQ(GetKeySig(2, 2), 0);
    EXPECT_TRUE(TIMESIG(2, 2) == TIMESIG(kMetre2_2));
}

TEST_F(Signatures, ShiftLaterKeysAndEndLongRests) {
    write("4/4 | Eb | Am | Bm | F# | | |\ntreble: 1c5");
    SetKeySignature(2, 1, 8, {.shift_following = true});
    const uint16_t keys[] = {2, 0x00FF, 2, 0x0104, 0x00FC};
    for (int16_t measure = 1; measure <= 5; ++measure) EXPECT_EQ(MSPEC(measure).key, keys[measure - 1]);

    ASSERT_TRUE(CreateMultiMeasureRests(kScoreStaves, 5, 8));
    Edit edit(1);
    SetKeySignature(0, 7, 8);
    edit.end();
    EXPECT_EQ(MULTIMEASREST(5).endMeasure, 7);
}

TEST_F(Signatures, LeaveTheNotesOfASingleLineOnIt) {
    write("4/4\ntreble: 1b4");
    STAFFSPEC drum(1);
    drum.FactoryStaffSetup(kOneLine);
    drum.SaveStaffSpec(1);
    choose(command("xKcm"), 1, 1);
    EXPECT_THAT(support::Score::text(), testing::HasSubstr("treble: 1b4"));
}

TEST_F(Signatures, AreChosenInTheirDialogsByKeysAlone) {
    write("4/4 |\ntreble: 4c4 4e4 4f#4 4g4");
    const DialogScripts person(
        {typing("Up Up Up Down Tab Tab Down", "key-dialog"), typing("Left Left Tab Right", "metre-dialog")});
    SetCurrentTool(TTID_KeySignature);
    EXPECT_EQ(support::Score::text(), "4/4 D |\ntreble: 4d3 4f#3 4g#3 4a3");

    SetCurrentTool(TTID_Measure);
    choose(command("xTed"), 2, 2);
    EXPECT_EQ(support::Score::text(), "4/4 D | 6/8\ntreble: 4d3 4f#3 4g#3 4a3");
}

TEST_F(Signatures, AreAskedForFromAMeasuresHandle) {
    write("4/4 | |\ntreble: 1c5");
    SetCurrentTool(TTID_Measure);
    const DialogScripts person({typing("Left", "metre-of-handle"), typing("Up", "key-of-handle")});
    for (const Command code : {command("xMsT"), command("xMsK")}) {
        at(2);
        robot::click(view, ToViewPoint(FindMSSel(2)->GetDevicePoint()), kControl),
            robot::choose_command(code);
        run_waiting();
    }
    EXPECT_THAT(support::Score::text(), testing::StartsWith("4/4 G | 3/4 | 4/4\n"));
}

TEST_F(Signatures, MetreToolOpensItsDialogAndACancelledChangeLeavesAll) {
    const StWholeEdition whole;
    write("4/4 |\ntreble: 1c5 | 1d5");
    choose(command("xT78"), 1, 1);
    const std::string before = support::records_of_all_parts();
    SetCurrentTool(TTID_TimeSignature);
    const DialogScripts person({[&](EDLG dialog) { program.type("Left"), press(dialog, 2); }});
    robot::click(view, at(1), 0, 2);
    run_waiting();
    EXPECT_THAT(person.opened, testing::ElementsAre(406));

    std::this_thread::sleep_for(std::chrono::milliseconds(220));  // keys are looked at five times a second
    robot::press_key(kEscapeKey);
    DoMenuCommand(command("xT34"));
    EXPECT_TRUE(support::records_of_all_parts() == before);
}

TEST_F(Signatures, CompositeOnesAreTypedAsSums) {
    const struct {
        const char *upper, *lower, *shown;
        int length;
    } cases[] = {
        {"3+2+2", "8", "3+2+2", 3584}, {"2.05", "4", "2.05", 2099}, {"12345678", "3", "100", 102400}};
    for (const auto& c : cases) {
        TIMESIG metre;
        const DialogScripts person(
            {[&](EDLG dialog) {
                 SetDlgItemText(dialog, 9, c.lower);
                 robot::type(std::u32string(c.upper, c.upper + std::strlen(c.upper)) + U"x");
                 run_waiting();
                 dialog.form()->picture().save(support::picture_path(std::string("composite-") + c.lower));
                 press(dialog, 1);
             },
             [&](EDLG dialog) {
                 EXPECT_EQ(GetDlgItemText(dialog, 8), c.shown);
                 press(dialog, 2);
             }});
        ASSERT_TRUE(CompositeTimeSigDialog(nullptr, metre));
        ASSERT_FALSE(CompositeTimeSigDialog(nullptr, metre));
        EXPECT_EQ(metre.CalcTotalDuration(), c.length);
    }
}
