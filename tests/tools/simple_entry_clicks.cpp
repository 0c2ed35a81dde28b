// Simple entry with the mouse, and its commands on the selected entry.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>
#include <set>

#include "app/dialogs/answers.h"
#include "app/dialogs/dialog_class.h"
#include "app/editing/shape_places.h"
#include "app/settings/key_commands.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/message_bar.h"
#include "app/shell/music_view.h"
#include "app/shell/tool_messages.h"
#include "app/tools/edition.h"
#include "app/tools/simple_entry/command_numbers.h"
#include "app/tools/simple_entry/commands.h"
#include "app/tools/simple_entry/edited_entry.h"
#include "app/tools/simple_entry/selection.h"
#include "app/tools/simple_entry/tool_state.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/find_entries.h"
#include "engine/reports/page.h"
#include "engine/score/entries/tie_alterations.h"
#include "engine/score/marks/smart_shape.h"
#include "engine/score/measures/measure.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/undo_commands.h"
#include "platform/drawing/images.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "platform/windows/menus.h"
#include "support/records.h"
#include "tools/simple_entry_test.h"

using namespace platform;

namespace {

class SimpleEntryClicks : public SimpleEntryTest {};

TEST_F(SimpleEntryClicks, EnterAndChangeWhatThePalettesSay) {
    expect_music({
        {"", "quarter 1:c4 1:a5 1.1:e4 1.2<g4 rest 1:b4", "4c4+e4 4g4 4a5 4r"},
        {"", "half +dot +sharp 1:f4 quarter 1:f4", "2.f#4 4f#4"},
        {"", "half +tie +sharp 1:c5 1:c5 quarter 2:c5", "2c#5~ 2~c#5~ | 4~c#5"},
        {"", "eighth +grace 1:d5 eighth +tuplet 1:e5 1.3:f5", "g8d5 3:2/8(8e5 8f5 8r)"},
        {"2c5+e5 2r", "quarter 1.1:g4 1.2:a4 rest 1.1:b4", "4r 4a4"},
        {"4c5+e5 4c5", "sharp 1.1:c5 raise 1.2:c5 1.2:c5 dot 1.2:c5", "4c#5+e5 4.c##5"},
        {"4c5+e5 4c5+e5", "tie 1.1:g5 1.1:e5", "4c5~+e5 4~c5+e5"},
        {"8c5 8d5 8e5 4f5", "tuplet 1.1:c5 grace 1.4:f5 repitch 1.2:g4", "3:2/8(8c5 8g4 8e5) g4f5"},
        {"4c5", "quarter 2:e5", "4c5 | 4e5"},
        // What stands behind a note of a tuplet keeps its time, and its tie.
        {"3:2/8(8c5 8d5~ 8~d5) 4f5", "grace 1.2:d5", "3:2/8(8c5 g8d5 8r 8d5) 4f5"},
        {"3:2/8(8c5 8d5 8e5) 4f5", "grace 1.2:d5 1.2:d5", "3:2/8(8c5 8d5 8e5) 4f5"},
        {"3:2/8(16c5 16d5 8e5 8f5) 2.g5", "grace 1.1:c5", "3:2/8(16c5 16d5 8e5 8f5) 2.g5"},
        {"2.c5 3:2/8(8d5 8e5 8r)", "grace 1.3:e5 1.3:e5", "2.c5 3:2/8(8d5 8e5 8r)"},
        {"3:2/8(8d5 8e5 8f5)", "grace 1.3:f5 1.3:f5", "3:2/8(8d5 8e5 8f5)"},
        {"3:2/8(8c5~ 8~c5 8e5)", "dot 1.1:c5", "3:2/8(8.c5~ 16~c5 8e5)"},
        {"2c5 2d5", "quarter 1.1:e5", "2c5+e5 2d5"},
        // On a rest it takes the room that is free, and what is behind keeps its time.
        {"4c5 2r 4d5", "quarter 1.2:e5", "4c5 4e5 4r 4d5"},
        {"4c5 4r 8r 8d5", "half 1.2:e5 quarter +dot 1.2:e5", "4c5 4.e5 8d5"},
        {"4c5 2r 4d5", "eighth +tuplet 1.2:e5", "4c5 3:2/8(8e5 4r) 4r 4d5"},
        {"4c5 2r 4d5", "eighth +grace 1.2:e5", "4c5 g8e5 2r 4d5"},
        {"", "quarter 1:c5 2:e5 Lyr2 whole 1:c4", "4c5 4r 2r | 4e5 4r 2r\n  layer 2: 1c4"},
        {"4f#5 2.g5", "Lyr2 half 1:g4 1:f5", "4f#5 2.g5\n  layer 2: 2g4 2f#5"},
        // A full measure takes no more, unless that is allowed; one that is too full may shrink.
        {"2c5 2d5", "quarter 1:e5 dot 1.1:c5 whole 1.1:c5", "2c5 2d5"},
        {"2c5 2d5", "SChX half 1.2<e5 SChX eighth 1.2:e5", "2c5 8e5 2d5"},
        // Keys go on behind a click that changed nothing.
        {"2c5 2d5", "quarter 1:e5 C", "2c5 2d5 | 4c5"},
    });
    expect_music(
        {{"| bass", "quarter 1:f5 +natural 1:c5 quarter 1:c5 1:c4 2:a4", "4f#5 4c5 4c5 4c#4 | bass 4c#3"}},
        "4/4 D | |");
    // There a whole rest stands for an empty measure.
    expect_music({{"1r", "whole 1.1:b4", "1r"}, {"1r", "repitch 1.1:b4", "2.b4"}}, "3/4 C |");
    // The second click draws a slash through the grace note.
    expect_music({{"3:2/8(8c5 8d5 8e5) 4f5", "grace 1.2:d5 1.2:d5", "3:2/8(8c5 g/8d5 8r 8e5) 4f5"}},
                 "4/4 C |", [] { SlashFlaggedGraceNotes = false; });
}

TEST_F(SimpleEntryClicks, AMeasureKeepsItsPlaceUntilItIsFull) {
    open("4/4 C | | |\ntreble: |");
    for (int16_t measure = 1; measure <= 4; ++measure) {
        MSPEC record(measure);
        record.width = 600;
        record.SaveMSPEC();
    }
    NewUpdateMusicView(kUpdateNow);
    const Point right_edge = *place("1:c5");
    act("quarter");
    for (int i = 0; i < 4; ++i) robot::click(view(), right_edge), run_waiting();
    EXPECT_EQ(music(), "4c5 4c5 4c5 4c5");
}

TEST_F(SimpleEntryClicks, ANarrowRestMayBeMissedByALittle) {
    open("4/4 C | | |\ntreble: 4c5 8r 8d5");
    act("eighth");
    Point beside = *place("1.2:e5");
    beside.x += 5;
    robot::click(view(), beside);
    run_waiting();
    EXPECT_EQ(music(), "4c5 8e5 8d5");
}

TEST_F(SimpleEntryClicks, ARefusedOneIsExplainedUntilTheNext) {
    open("4/4 C | |\ntreble: 1c5");
    act("half 1:e5");
    EXPECT_THAT(GetMessage(), testing::HasSubstr("no room"));
    act("2:e5");
    EXPECT_THAT(GetMessage(), testing::StartsWith("Half Note"));
}

TEST_F(SimpleEntryClicks, TheHintTellsWhatIsOn) {
    open("4/4 C | |");
    act("quarter +dot +sharp +dot");
    EXPECT_THAT(GetMessage(), testing::StartsWith("Quarter Note"));
    act("+quarter");
    EXPECT_THAT(GetMessage(), testing::HasSubstr("choose a duration"));
}

TEST_F(SimpleEntryClicks, AFullScoreIsExplainedAndStaysAsItIs) {
    open("4/4 C | |\ntreble: 1c5 | | 1c5");
    {
        const StUndoOff off;
        for (uint16_t frame = 3; frame < kOptionsCmper; ++frame) SaveOther(kFrameTag, frame, 0, nullptr);
    }
    const std::string before = support::all_records();
    const AlertRecorder recorder;
    for (const char* refused : {"quarter 2:e5", "C", "D"}) {
        act(refused);
        EXPECT_THAT(GetMessage(), testing::StartsWith("The score is full.")) << refused;
    }
    EXPECT_TRUE(support::all_records() == before);
    act("sharp 1.1:c5");
    EXPECT_THAT(music(), testing::StartsWith("1c#5"));
    EXPECT_TRUE(recorder.alerts.empty());

    guarded([] {
        EditedFrame empty(1, 2);
        empty.InsertRest(0, 1024);
        empty.Save();
    });
    run_waiting();
    ASSERT_EQ(recorder.alerts.size(), 1u);
    EXPECT_EQ(recorder.alerts[0].text, "The score is full.");
}

TEST_F(SimpleEntryClicks, AGhostShowsWhatAClickWouldEnter) {
    open("4/4 C | |\ntreble: 4c5 4d5");
    ScaleMusicView(200);
    run_waiting();
    // Whether the mouse brings ink to the place of a pitch.
    const auto inks = [](const std::string& mouse, const std::string& at, uint16_t held = 0) {
        const Point spot = *place(at);
        robot::move(view(), {5, 5});
        run_waiting();
        const Color before = view().picture().dot(int(spot.x), int(spot.y));
        robot::move(view(), *place(mouse), held);
        run_waiting();
        return view().picture().dot(int(spot.x), int(spot.y)) != before;
    };
    act("eighth +dot +sharp +tie");
    EXPECT_FALSE(inks("1:d6", "1:d6", kOption));
    EXPECT_TRUE(inks("1:d6", "1:d6"));
    EXPECT_TRUE(inks("1:d6", "1:a5")) << "a ledger line";
    EXPECT_FALSE(inks("1:d4", "1:a3"));
    for (const std::string script :
         {"half +dot +sharp +tie", "eighth +grace +tuplet", "rest", "eraser", "raise"}) {
        act(script);
        robot::move(view(), *place(script[0] == 'h' ? "2:g3" : script[1] == 'i' ? "1.2:c6" : "1:b4"));
        run_waiting();
        program.picture("simple-entry-ghost-" + script.substr(0, script.find(' ')));
    }
}

TEST_F(SimpleEntryClicks, TheEraserTakesOnlyWhatItPointsAt) {
    expect_music({
        {"4.c#5 4d5", "eraser 1.1#", "4.c5 4d5"},
        {"4.c#5 4d5", "eraser 1.1.", "4c#5 4d5"},
        {"2c5~ 2~c5~ | 1~c5", "eraser 1.1~ 1.2~", "2c5 2c5 | 1c5"},
        {"3:2/8(8c5 8d5 8e5) 4f5", "eraser 1.1^", "8c5 8d5 8e5 4f5"},
        {"3:2/8(8c5 8d5 8e5) 2.f5", "eraser 1.1^", "3:2/8(8c5 8d5 8e5) 2.f5"},
        {"4c5~+e5~ 4~c5+~e5", "eraser 1.2:c5", "4c5+e5~ 4~e5"},
        {"1c5~ | 2~c5 2r", "eraser 2.1:c5 2.1:b4", "1c5"},
        // Of another voice, too. Keys go on in the one before.
        {"2c5 4d5\n  layer 2: 2e4 2f4", "eraser 1.2:f4 #5 D", "2c5 4d5 4d4\n  layer 2: 2e4"},
        {"2c5 2d5\n  layer 2: 2e4 2d5", "eraser 1.2:d5", "2c5\n  layer 2: 2e4 2d5"},
    });
}

TEST_F(SimpleEntryClicks, KeysChangeTheSelectedEntry) {
    expect_music({
        {"4c5 4d5", "Alt+1.1:c5 Alt+6 . Alt+7", "2.c5 4d5"},
        {"4c5+e5", "Alt+1.1:e5 Up Up Ctrl+Down Shift+Down", "4c4+g5"},
        {"4c5 4c5 4c5", "Alt+1.1:c5 = Right Shift+- Right - N", "4c#5 4cbb5 4c5"},
        {"4f#4 4d4", "Alt+1.2:d4 3 3 Shift+8 Shift+C", "4f#4 4a3+c4+d4+f#4+a4"},
        {"2c5+e5 2c5 | 1c5", "Alt+1.1:c5 T Right T", "2c5~+e5 2~c5~ | 1~c5"},
        {"4c5~ 4~c5 4r", "Alt+1.2:c5 R Right R", "4c5 4r 4b4"},
        {"4c5.", "Alt+1.1:c5 R R", "4c5."},
        {"4c5+e5", "Alt+1.1:e5 G", "4g5"},
        {"2c5 2d5\n  layer 2: 2e4 2f4", "Alt+1.2:f4 G", "2c5 2d5\n  layer 2: 2e4 2g4"},
        {"8c5", "Alt+1.1:c5 9", "3:2/8(8c5 8r 8r)"},
        {"2c5 2d5", "Alt+1.1:c5 9 9", "2c5 2d5"},
        {"4c5 2r 4d5", "Alt+1.1:c5 9", "3:2/4(4c5 2r) 4r 4d5"},
        {"4c5+e5+g5 4d5", "Alt+1.1:c5 Alt+Shift+1.1:g5 Del", "4e5 4d5"},
        {"2c5 2d5 | 4e5 4f5", "Alt+2.1:e5 Del Del Del", "2c5"},
        {"4c5 4d5 4e5\n  shapes: slur 1.1-1.3", "Alt+1.3:e5 Del", "4c5 4d5\n  shapes: slur 1.1-1.2"},
        {"4c5 4d5", "Right Alt+F Del Esc", "4c5 4d5"},  // an open menu keeps its keys
    });
    // A damaged file can have a chord without heads.
    expect_music({{"4c5 4d5 4e5", "Right Right Del", "4c5 4e5"}}, "4/4 C |", [] {
        HENTRY chord(EditedFrame(1, 1).entry(1)->entnum);
        chord.numNotes = 0;
        chord.SaveEntry();
    });
    // The caret stands in the next measure by then, in another key and clef.
    expect_music({{"| bass", "whole F Shift+A", "1f4+a4 | bass"}}, "4/4 C | A |");
}

TEST_F(SimpleEntryClicks, LinesStayAtTheirNotesAndMarksLeaveRests) {
    expect_music({
        {"4c5 4e5 4g5 4e5\n  shapes: 8va 1.2-1.3", "Alt+1.1:c5 Del", "4e5 4g5 4e5\n  shapes: 8va 1.1-1.2"},
        {"4c5 4e5 4g5\n  shapes: 8va 1.2-1.3", "Alt+1.2:e5 Del", "4c5 4g5\n  shapes: 8va 1.2-1.3"},
        {"4c5 4e5 4g5 4e5\n  shapes: 8va 1.2-1.2", "Alt+1.2:e5 Del", "4c5 4g5 4e5"},
        {"4c5 4e5 | 2g5 2a5\n  shapes: 8va 1.2-2.1", "Alt+1.2:e5 Del",
         "4c5 | 2g5 2a5\n  shapes: 8va 2.1-2.2"},
        {"4c5 4e5 4g5\n  shapes: crescendo 1.2-1.3", "quarter 1.1<f5",
         "4f5 4c5 4e5 4g5\n  shapes: crescendo 1.3-1.4"},
        {"4c5 4e5 4g5\n  shapes: crescendo 1.1-1.3", "Alt+1.3:g5 Del quarter Right 0",
         "4c5 4e5 4r\n  shapes: crescendo 1.1-1.3"},
        {"4c5 4e5 4g5\n  shapes: crescendo 1.1-1.3",
         "Alt+1.3:g5 Del quarter 1:a5 Alt+1.3:a5 Del quarter 1:g5",
         "4c5 4e5 4g5\n  shapes: crescendo 1.1-1.3"},
        {"4c5. 4e5 4g5\n  shapes: slur 1.1-1.3", "Alt+1.1:c5 R", "4r 4e5 4g5\n  shapes: slur 1.2-1.3"},
        {"4c5 4e5 | 4g5\n  shapes: slur 1.2-2.1", "Alt+1.2:e5 R", "4c5 4r | 4g5"},
    });
    // It ends late in the half note.
    expect_music({{"4c5 2e5 4g5\n  shapes: 8va 1.1-1.2", "Alt+1.2:e5 Del", "4c5 4g5\n  shapes: 8va 1.1-1.2"}},
                 "4/4 C |", [] {
                     SMARTSHAPE line(1);
                     line.end.point.position = 3071;
                     SaveShapeWithMarks(line);
                 });
}

TEST_F(SimpleEntryClicks, KeysChangeHowAnEntryLooks) {
    open("4/4 C | |\ntreble: 8c#5 8d5 8e5 8f5 4g5~ 4~g5 | 2g#4+a#4 2e4");
    const auto drawn = [](int16_t measure, int16_t index) {
        view().page_cache();
        return *FindEntryReport(1, measure, EditedFrame(1, measure).entry(index)->entnum);
    };
    const auto stem_is_up = [&](int16_t index) { return (drawn(1, index).entryFlags & kStemUp) != 0; };

    act("Alt+1.3:e5 / L");
    EXPECT_FALSE(stem_is_up(1));
    EXPECT_TRUE(stem_is_up(3));
    act("Shift+L");
    EXPECT_FALSE(stem_is_up(3));

    act("Alt+1.5:g5 Ctrl+F L");
    TIESPEC tie;
    tie.LoadTIESPEC(TENTRY::selEntNum, drawn(1, 4).notes.begin()->item, kTieStarts);
    EXPECT_EQ(tie.GetTieDirection(), kTieGoesOver);

    std::set<std::pair<int, int>> spellings;
    for (act("Alt+2.1:g5");
         spellings.emplace(drawn(2, 0).GetHVal(0).value, drawn(2, 0).GetHVal(1).value).second;)
        act("\\");
    EXPECT_EQ(spellings.size(), 4u);

    act("Alt+1.2:d5 Ctrl+Shift+- Alt+1.1:c5 \\");
    EXPECT_TRUE(drawn(1, 1).has(kReportHasAccidentals));
    program.picture("simple-entry-looks");
}

TEST_F(SimpleEntryClicks, OnATransposingStaffPitchesAreTheWrittenOnes) {
    // Both sound a tone lower than they are written: with two sharps, and without a key.
    const std::pair<STAFF_TRANSPOSITION, std::string> cases[] = {
        {STAFF_TRANSPOSITION::by_key(1, 2), "4e5 4bb4+d#5 4eb5"},
        {STAFF_TRANSPOSITION::by_chromatic(1, 0), "4eb5 4bb4+d#5 4eb5"}};
    for (const auto& [transposition, sounding] : cases) {
        open("4/4 C | |\ntreble:",
             on_first_staff([&](STAFFSPEC& staff) { staff.transposition = transposition; }));
        act("quarter 1:f5 1:c5 N 3 = 1:e5 Up N");
        EXPECT_EQ(music(), sounding);
    }
}

TEST_F(SimpleEntryClicks, OnTablatureClicksChooseStringsAndDigitsFrets) {
    open("4/4 C | |\ntreble:\ntablature 1");
    act("quarter 1:f5");
    // A second digit must follow quickly, also on a busy machine.
    for (const platform::Command digit : {command("St01"), command("St02")}) program.choose(digit);
    run_waiting();
    act("1.1:b4 St03");
    EXPECT_EQ(music(), "4bb3+e5");
    EXPECT_EQ(program.state_of(command("SEsp")), "dim");
    act("Down STa2 St05 Ctrl+Down Ctrl+Down");
    EditedFrame frame(1, 1);
    const EditedEntry entry(frame, 0);
    EXPECT_EQ(entry.PitchOf(entry.SelectedNotes().at(0)).string, 4);
    EXPECT_EQ(music(), "4bb3+e4+e5");
    program.picture("simple-entry-tablature");
}

TEST_F(SimpleEntryClicks, SelectionAndCaretWalkThroughTheMusic) {
    const std::vector<std::pair<std::string, std::string>> walks{
        {"Alt+1.1:g5 Right", "1/1.2:12"},
        {"Alt+1.1:g5 Ctrl+Up", "1/1.1:2"},
        {"Alt+1.1:e5 Ctrl+Up", "1/1.1:2"},
        {"Alt+1.2:d5 Ctrl+Down", "2/1.1:1"},
        {"Alt+1.2:f5 Right", "1/2.1:1"},
        {"Alt+2.1:g4 Right", "caret 1/2@1"},
        {"Alt+2.1:g4 Right Left Left", "1/1.2:1"},
        {"Alt+2.1:g4 Right Right", "caret 1/3@0"},
        {"Alt+4.1:a4 Left", "caret 1/3@0"},
        {"Alt+4.1:a4 Left Left", "caret 1/2@1"},
        {"Alt+1.2:d5 Ctrl+Left", "1/1.1:1"},
        {"Alt+2/3:b4 Ctrl+Up Ctrl+Right Right", "1/4.1:1"},
        {"Alt+1.2:d5 Lyr2", "caret 1/1@0"},
        {"Alt+1.2:d5 Esc", ""},
        {"SUsC Alt+1.2:d5 Esc Left Right Right SUsC Esc", "1/4.1:1"},
    };
    for (const auto& [script, expected] : walks) {
        open("4/4 C | | |\ntreble: 2c5+e5 2d5+f5 | 4g4 | | 1a4\nbass: 1c3");
        act(script);
        EXPECT_EQ(focus(), expected) << script;
    }
}

TEST_F(SimpleEntryClicks, TheSelectionToolHandsOverANoteOfAnyLayer) {
    const StWholeEdition whole;
    open("4/4 C |\ntreble: 2c5 2d5+f5\n  layer 2: 2e4 2f4");
    for (const std::string note : {"1.2:f5", "1.2:f4"}) {
        act("TOSe");
        robot::click(view(), *place(note), 0, 2);
        run_waiting();
        act("Up");
    }
    EXPECT_EQ(music(), "2c5 2e5+g5\n  layer 2: 2e4 2g4");
}

TEST_F(SimpleEntryClicks, EachIsOneNamedStep) {
    open("4/4 C | |\ntreble: 8c5 4d5");
    const auto expect_one_step = [this](const std::string& after) {
        EXPECT_EQ(music(), after);
        std::string name;
        GetUndoString(name);
        EXPECT_EQ(name, "Undo Note Entry");
        act("undo");
        EXPECT_EQ(music(), "8c5 4d5");
        EXPECT_FALSE(GetUndoString(name));
    };

    act("Alt+1.1:c5 Shift+L N quarter");  // which change nothing
    robot::drag(view(), *place("1:e4"), {place("1:e5")->x, place("1:e5")->y + 1});
    run_waiting();
    expect_one_step("8c5 4d5 4e5");
    // Far off the page it stays where a click could still enter it.
    robot::drag(view(), *place("1:e4"), {place("1:e4")->x, -2000});
    run_waiting();
    expect_one_step("8c5 4d5 4e8");

    robot::click(view(), *place("1.2:d5"), kControl);
    robot::choose_command(command("xENR"));
    run_waiting();
    expect_one_step("8c5 4r");

    const DialogScripts scripts({[](EDLG dialog) { press(dialog, 2); },
                                 [](EDLG dialog) {
                                     SetDlgItemText(dialog, 6, "5"), SetDlgItemText(dialog, 8, "4");
                                     press(dialog, 1);
                                 }});
    act("tuplet Shift+1.1:c5 Shift+1.1:c5");
    expect_one_step("5:4/8(8c5 4d5 8r 8r)");
}

TEST_F(SimpleEntryClicks, ARandomRunIsUndoneWithoutATrace) {
    const std::function<void(STAFFSPEC&)> kinds_of_staff[] = {
        [](STAFFSPEC& staff) { staff.transposition = STAFF_TRANSPOSITION::by_chromatic(4, 0); },
        [](STAFFSPEC& staff) { staff.staffFlags |= kStaffIsPercussion; },
        [](STAFFSPEC& staff) { staff.staffFlags |= kStaffIsTablature; }};
    for (unsigned seed = 0; seed < std::size(kinds_of_staff); ++seed) {
        open(
            "4/4 C | 3/4 Eb | |\ntreble: 4c5+e5 3:2/8(8d5 8e5 8r) 2f#5~ | 2.~f#5 {4c4 2d4}\nbass: 1c3 | g8d3 "
            "4e3",
            on_first_staff(kinds_of_staff[seed]));
        const std::string first = score->text();
        std::mt19937 random(seed);
        const auto any = [&](const auto& list) { return *std::next(list.begin(), random() % list.size()); };
        for (int turn = 0; turn < 300; ++turn) {
            if (const unsigned kind = random() % 10; kind == 0) {
                press_button(any(kButtons).second, 1 + random() % 2);
            } else if (kind < 5) {
                const IMTRACKER cell = GetIMTReport(int16_t(random() % unsigned(CountIMT())))->cell;
                const EPOINT at{cell.x + cell.width * int(random() % 100) / 100,
                                cell.topLine + OVPU(40 - int(random() % 180))};
                robot::click(view(), ToViewPoint(cell.CellToDevice(at)), random() % 4 ? 0 : kOption);
            } else if (random() % 30 == 0) {
                act(any(std::vector<std::string>{"Lyr1", "Lyr2", "undo", "redo"}));
            } else if (const KeyCommand key = any(KeyCommandsOf(SimpleKeyMode()));
                       key.command != kOtherTuplet) {
                CurrentTool().DoKeyDownCommand(uint32_t(key.command));
            }
            run_waiting();
            ASSERT_EQ(support::lost_records(), "") << seed << ' ' << turn;
        }
        program.picture("simple-entry-at-random");
        EXPECT_NE(score->text(), first);
        while (TamsorUndo()) {
        }
        EXPECT_EQ(score->text(), first);
    }
}

}  // namespace
