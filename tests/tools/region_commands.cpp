#include <gmock/gmock.h>

#include <algorithm>
#include <chrono>
#include <ios>
#include <random>
#include <thread>

#include "app/dialogs/answers.h"
#include "app/dialogs/display.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/popups.h"
#include "app/editing/current_region.h"
#include "app/editing/mass_edit.h"
#include "app/editing/notes/marks_in_region.h"
#include "app/editing/region_highlight.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/music_view.h"
#include "app/tools/regions/full_measures.h"
#include "app/tools/selection_table.h"
#include "app/tools/simple_entry/caret.h"
#include "engine/records/staff_lists.h"
#include "engine/score/entries/tuplets.h"
#include "engine/score/frames/frame.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/marks/smart_shape.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pages/systems.h"
#include "engine/score/staves/staff.h"
#include "engine/score/time/regions.h"
#include "engine/store/undo/edits.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "support/support.h"
#include "tools/region_test.h"

using namespace platform;
using Script = DialogScripts::Script;

namespace {

constexpr int16_t kOK = 1, kCancel = 2;

constexpr char kSong[] =
    "4/4 G | | | | | | | | | | |\n"
    "treble: 4g4 4a4 2b4~ | 4~b4 3:2/8(8c5 8d5 8e5) 2d5 | \"mf\" 4e5> 4c5 4a4 4f#4 | 2g4 | 1b4 | 2r 2a4 "
    "| 8g4 8a4 8b4 8c5 2d5 | 1e5 | 2d5 2b4 | 2c5 2a4 | 2a4 2f#4 | 1g4\n"
    "  shapes: slur 1.1-2.4, slur 3.1-4.1\n"
    "  verse 1: Hal- le- lu- jah _ _ a- men a- men a- men\n"
    "bass: 1g2 | 2c3 2b2 | 2a2 2d3 | 1g2 | 1e3 | 1a2 | 1b2 | 1c3 | 1g2 | 1a2 | 1d3 | 1g2\n"
    "  shapes: crescendo 2.1-4.1";

constexpr char kWithPickup[] =
    "4/4 Bb | |: | :| | | |\n"
    "treble: \"p\" 8f4 8g4~ | 2~g4 3:2/4(4a4 4bb4 4c5) | g8e5 2d5[Bb] {4f4 4g4} 2eb5\"dolce\" | 1d5~ | 1~d5\n"
    "  shapes: slur 1.1-2.2, slur 2.3-4.1, crescendo 1.1-3.2\n"
    "  verse 1: O _ come a- gain\n"
    "  layer 2: | | | 2f4 2g4\n"
    "bass: 4f3 | 2bb2 treble 2f4 | bass 1bb2\n"
    "  shapes: 8va 2.1-3.1";

// Fills fields, presses buttons, and then OK.
Script answer(std::vector<std::pair<int16_t, std::string>> fields = {}, std::vector<int16_t> buttons = {}) {
    return [=](EDLG dialog) {
        for (const auto& [item, text] : fields) SetDlgItemText(dialog, item, text);
        for (const int16_t item : buttons) press(dialog, item);
        press(dialog, kOK);
    };
}
Script count(int measures) { return answer({{3, std::to_string(measures)}}); }
Script up_by(int entry, bool chromatic = false, bool keep = false) {
    return [=](EDLG dialog) {
        press(dialog, 6), press(dialog, chromatic ? 9 : 8);
        const int16_t popup = chromatic ? 12 : 11;
        SetTamsorPopupByIndex(dialog, popup, entry), press(dialog, popup);
        CheckDlgButton(dialog, 16, keep);
        press(dialog, kOK);
    };
}
Script first_layer_to_second(bool move) {
    return [=](EDLG dialog) { press(dialog, move ? 14 : 15), press(dialog, 6), press(dialog, kOK); };
}

Script clef_in_cell(int cell, int range) {
    return [=](EDLG dialog) {
        constexpr int16_t kRanges[] = {31, 38, 32};
        SendDlgItemMessage(dialog, int16_t(5 + cell), WM_LBUTTONDOWN, 0, 0);
        press(dialog, kRanges[range]), press(dialog, kOK);
    };
}

// Their first measures.
std::string systems() {
    std::string text;
    SSPEC system;
    for (int16_t number = 1; system.Load(number); ++number) text += std::to_string(system.startMeasure) + ' ';
    return text;
}

// Of all notes of the score, in ODU.
int64_t sounding_time() {
    const StCurrentPart score(0);
    int64_t time = 0;
    const TMXREGION all = MakeStackRegion(kScoreStaves, 1, CountMeasures());
    for (int16_t layer = 0; layer < kLayers; ++layer)
        ChangeFrames(all, layer, [&](TGRAF& frame, const FramePlace&) {
            for (const TENTRY& entry : frame.entries)
                time += entry.is_note() ? entry.actdur.value * entry.numNotes : 0;
            return false;
        });
    return time;
}

class RegionCommands : public RegionTest {
protected:
    RegionCommands() { write(kSong); }
};

}  // namespace

TEST_F(RegionCommands, MusicTravelsByKeysAndByDragging) {
    write("2/4 | | | |\ntreble: 2c5 | 2d5 | 2e5 | 2f5 | 2g5\nbass:");
    const auto treble = [&] {
        const std::string text = score->text();
        const size_t start = text.find("treble: ") + 8;
        return text.substr(start, text.find('\n', start) - start);
    };
    const auto key = [&](char letter) { return step([&] { program.press(letter, kCommand); }); };
    const auto drag = [&](int16_t from, int16_t to, uint16_t modifiers = 0) {
        select(1, 1, from, from);
        return step([&] { robot::drag(view, at(1, from), at(1, to), modifiers); });
    };
    EXPECT_NE(program.state_of(command("copy")), "enabled");
    select(1, 1, 1, 1);
    EXPECT_EQ(key('C'), "");
    select(1, 1, 2, 2);
    EXPECT_THAT(key('V'), testing::HasSubstr("Paste"));
    select(1, 1, 3, 3);
    EXPECT_THAT(key('X'), testing::HasSubstr("Cut"));
    EXPECT_NE(program.state_of(command("past")), "enabled");
    select(1, 1, 1, 1);
    EXPECT_THAT(key('I'), testing::HasSubstr("Insert"));
    EXPECT_EQ(treble(), "2e5 | 2c5 | 2c5 | | 2f5 | 2g5");

    EXPECT_EQ(drag(1, 1), "");
    EXPECT_THAT(drag(1, 3), testing::HasSubstr("Paste"));
    EXPECT_THAT(drag(3, 2, kCommand), testing::HasSubstr("Insert"));
    EXPECT_EQ(treble(), "2e5 | 2e5 | 2c5 | 2e5 | | 2f5 | 2g5");

    select(1, 1, 3, 3), key('C'), select(1, 1, 5, 5);
    choose(command("PstX"), {answer({{6, "2"}})});
    EXPECT_EQ(treble(), "2e5 | 2e5 | 2c5 | 2e5 | 2c5 | 2c5 | 2g5");
}

TEST_F(RegionCommands, PastedNotesSoundTheSameOnOtherInstruments) {
    write("2/4 F\ntreble: 4g4 4bb4\ntreble:\ntab:\ntablature 3");
    STAFFSPEC clarinet(2);
    clarinet.transposition = STAFF_TRANSPOSITION::by_key(1, 2);
    if (Edit edit(0); true) clarinet.SaveStaffSpec(2), edit.end();
    select(1, 1, 1, 1), choose(command("copy")), select(2, 2, 1, 1), choose(command("past"));

    SelectRegion(MakeRegion(GetViewStaffList(), 3, 1, 0, 3, 1, kMeasureEnd));
    EXPECT_EQ(choose(command("past"), {[](EDLG dialog) { press(dialog, kCancel); }}), "");
    choose(command("past"), {answer({{6, "5"}})});
    EXPECT_THAT(score->text(), testing::HasSubstr("4g4 4bb4\ntreble: 4g4 4bb4\ntab: 4g4 4bb4"));
}

TEST_F(RegionCommands, ChangeTheSelectedMusicInOneStep) {
    const struct {
        Command code;
        std::vector<Script> answers;
        const char *name, *measures, *treble, *bass;
    } cases[] = {
        {command("MECl"), {}, "Clear Music", "| |", "2g4 2a4 | | 1d5", "1g2 | 1c3 | 1d3"},
        {command("METr"), {up_by(3)}, "Transpose", "| |", "2g4 2c5~ | 4~c5 4e5 | 1d5", "1g2 | 1c3 | 1d3"},
        {command("METr"),
         {up_by(8, true)},
         "Transpose Chromatically",
         "| |",
         "2g4 2c5~ | 4~c5 4eb5 | 1d5",
         "1g2 | 1c3 | 1d3"},
        {command("METr"),
         {up_by(8, false, true)},
         "Transpose",
         "| |",
         "2g4 2a4~ | 4~a4+a5 4c5+c6 | 1d5",
         "1g2 | 1c3 | 1d3"},
        {command("MELa"),
         {first_layer_to_second(true)},
         "Move or Copy Layers",
         "| |",
         "2g4 2a4~ | | 1d5\n  layer 2: | 4a4 4c5",
         "1g2 | 1c3 | 1d3"},
        {command("MURs"), {}, "Fill With Rests", "| |", "2g4 2a4~ | 4~a4 4c5 2r | 1d5", "1g2 | 1c3 | 1d3"},
        {command("MRAd"),
         {count(2)},
         "Add Measures",
         "| | | |",
         "2g4 2a4~ | 4~a4 4c5 | 1d5",
         "1g2 | 1c3 | 1d3"},
        {command("MRIn"),
         {count(1)},
         "Insert Measures",
         "| | |",
         "2g4 2a4 | | 4a4 4c5 | 1d5",
         "1g2 | | 1c3 | 1d3"},
        {command("xRDe"), {}, "Delete Measures", "|", "2g4 2a4 | 1d5", "1g2 | 1d3"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        write("4/4 G | |\ntreble: 2g4 2a4~ | 4~a4 4c5 | 1d5\nbass: 1g2 | 1c3 | 1d3");
        EXPECT_EQ(program.state_of(c.code == command("xRDe") ? command("MRDe") : c.code),
                  c.code == command("MRAd") ? "enabled" : "dim");
        select(1, 1, 2, 2);
        if (!c.answers.empty()) {
            EXPECT_EQ(choose(c.code, {[](EDLG dialog) { press(dialog, kCancel); }}), "");
        }
        EXPECT_THAT(choose(c.code, c.answers), testing::EndsWith(c.name));
        EXPECT_EQ(score->text(),
                  std::string("4/4 G ") + c.measures + "\ntreble: " + c.treble + "\nbass: " + c.bass);
    }
}

TEST_F(RegionCommands, ClearingLeavesSlursBetweenTheNotesThatStay) {
    write(
        "4/4 C | |\ntreble: 4c5 4d5 2e5 | 2f5 2g5 | 2a5 2b5\n"
        "  shapes: slur 1.1-2.1, slur 1.3-2.2, slur 1.2-3.1, slur 2.1-3.2");
    select(1, 1, 2, 2);
    choose(command("MECl"));
    EXPECT_EQ(score->text(),
              "4/4 C | |\ntreble: 4c5 4d5 2e5 | | 2a5 2b5\n"
              "  shapes: slur 1.1-1.3, slur 1.2-3.1, slur 3.1-3.2");
}

TEST_F(RegionCommands, DeleteWholeMeasuresWhereSomeBeatsAreSelected) {
    for (const Command code : {command("MRDe"), command("xRDe")}) {
        write("4/4 C | |\ntreble: 1c5 | 4d5 4e5 2f5 | 2g5 2a5\nbass: 1c3 | 1d3 | 1e3");
        SelectRegion(MakeRegion(GetViewStaffList(), 1, 2, 1024, 1, 2, 2047));
        EXPECT_EQ(choose(code), "Undo Delete Measures");
        EXPECT_EQ(score->text(), "4/4 C |\ntreble: 1c5 | 2g5 2a5\nbass: 1c3 | 1e3");
    }
}

TEST_F(RegionCommands, DeleteMeasuresOfRepeatsThatGoOnWithTheOthers) {
    const struct {
        int16_t first, last;
        const char* left;
    } cases[] = {
        {3, 3, "4/4 C | |: | 1. | : | 2. |"},
        {2, 3, "4/4 C |: | 1. | : | 2. |"},
        {5, 5, "4/4 C | |: | | 1. : | 2. |"},
        {6, 6, "4/4 C | |: | | 1. : | 2. |"},
        {4, 5, "4/4 C | |: | 1. : | 2. |"},
        {6, 7, "4/4 C | |: | | 1. : |"},
        {3, 6, "4/4 C | | 2. |"},
        {5, 6, "4/4 C | |: | | 2. |"},
    };
    for (const auto& c : cases) {
        write("4/4 C | |: | | 1. | :| 2. |\ntreble: 1c5 | 1d5 | 1e5 | 1f5 | 1g5 | 1a5 | 1b5 | 1c6");
        select(1, 1, c.first, c.last);
        EXPECT_EQ(choose(command("xRDe")), "Undo Delete Measures");
        const std::string text = score->text();
        EXPECT_EQ(text.substr(0, text.find('\n')), c.left) << c.first << '-' << c.last;
    }
}

TEST_F(RegionCommands, ThatMakeOrDeleteEndingsRenewTheLinesOfHeldWords) {
    for (const int16_t last : {2, 3}) {
        write(
            "4/4 | | |\ntreble: 2c5 2d5 | 2e5 2f5 | 2g5 2a5 | 1c5\n"
            "  verse 1: ah _ la _ la\n  verse 2: oh _ _ _ _ _ la\nbass:");
        select(1, 1, 2, last);
        EXPECT_NE(choose(command("xRc1")), "");
        select(1, 1, 2, 2);
        EXPECT_NE(choose(command("xRda")), "");
    }
}

TEST_F(RegionCommands, DoTheSameToTheScoreWhileAPartIsShown) {
    ShowFullMeasureMessage = false;
    const std::pair<Command, std::vector<Script>> commands[] = {
        {command("MECl"), {}},         {command("xRDe"), {}},
        {command("MURs"), {}},         {command("xMb2"), {}},
        {command("MRAd"), {count(2)}}, {command("MRIn"), {count(2)}},
        {command("METr"), {up_by(3)}}, {command("MELa"), {first_layer_to_second(false)}},
    };
    for (const auto& [code, answers] : commands)
        for (const ODU to : {kMeasureEnd, ODU(1023)}) {
            std::string results[2];
            for (const int16_t part : {0, 1}) {
                write(
                    "4/4 G | \"Allegro\" :| |\n"
                    "treble: 2g4 2a4~ | 4~a4 \"p\" 4c5 2d5 | 1d5 | 1e5\n"
                    "  shapes: slur 2.2-3.1, crescendo 2.1-2.2\n"
                    "bass: 1g2~ | \"f\" 2~g2 \"mf\" 4c3 | 1d3 | 1e3\n"
                    "  shapes: slur 2.2-4.1");
                MeasExprAssign everywhere(2, MeasExprAssign::CountMeasExprAssignIncis(2) - 2);
                everywhere.staffOrList = 0;
                set_bits(everywhere.assignFlags, kExpressionOnOneStaff, false);
                everywhere.SaveExprAssign(2, -1);
                view.SetCurrentOrvenaPart(part);
                SelectRegion(MakeRegion(GetViewStaffList(), 2, 2, 0, 2, 2, to));
                choose(code, answers);
                view.SetCurrentOrvenaPart(0);
                results[part] = score->text() + "\nbarline " + std::to_string(MSPEC(2).GetBarline(false));
            }
            EXPECT_EQ(results[1], results[0]) << std::hex << code << ' ' << to.value;
        }
}

TEST_F(RegionCommands, EndLongRestsWhereMusicComes) {
    write("4/4 C | | | | |\ntreble:\nbass: 1c3");
    for (const int16_t part : {0, 1}) {
        const StCurrentPart there(part);
        CreateMultiMeasureRests(kScoreStaves, 2, 6);
    }
    view.Redraw();
    select(2, 2, 1, 1), choose(command("copy")), select(2, 2, 2, 2), choose(command("past"));
    for (const int16_t part : {0, 1}) {
        const StCurrentPart there(part);
        EXPECT_EQ(MULTIMEASREST(3).endMeasure, 7) << part;
    }
}

TEST_F(RegionCommands, ThatLayOutAPartLeaveTheScoreAlone) {
    const auto layout = [] { return systems() + std::to_string(MSPEC(2).width); };
    const std::string of_score = layout();
    view.SetCurrentOrvenaPart(1);
    select(2, 2, 1, 4);
    choose(command("MSpN"));
    choose(command("MEFi"), {answer({{6, "2"}}, {3})});
    EXPECT_THAT(layout(), testing::StartsWith("1 3 5 "));

    const int16_t width = MSPEC(2).width;
    program.press(kEscapeKey);
    SetCurrentTool(TTID_Measure);
    FindMSSel(1)->selected = true;
    EXPECT_NE(step([&] { program.press(kRightKey); }), "");
    EXPECT_LT(MSPEC(2).width, width);
    program.picture("regions-part");
    view.SetCurrentOrvenaPart(0);
    EXPECT_EQ(layout(), of_score);
}

TEST_F(RegionCommands, ComeFromTheContextMenuAndFromKeys) {
    select(1, 1, 1, 3);
    program.picture("regions-selected");
    EXPECT_EQ(step([&] { program.press(kReturnKey); }), "");
    const auto from_menu = [&](Command code) {
        return [&, code] { robot::click(view, at(1, 2), kControl), robot::choose_command(code); };
    };
    EXPECT_EQ(step(from_menu(command("METr")), {up_by(3)}), "Undo Transpose");
    program.picture("regions-transposed");
    EXPECT_THAT(score->text(), testing::HasSubstr("2d5~ | 4~d5 3:2/8(8e5 8f#5 8g5)"));
    EXPECT_EQ(step(from_menu(command("MELa")), {first_layer_to_second(true)}), "Undo Move or Copy Layers");
    program.picture("regions-layers");
    EXPECT_THAT(score->text(), testing::HasSubstr("layer 2: 4b4 4c5 2d5~ | 4~d5"));
    EXPECT_EQ(step([&] { program.press(kDeleteKey); }), "Undo Clear Music");
    program.picture("regions-cleared");
    EXPECT_EQ(step(from_menu(command("MRIn")), {count(2)}), "Undo Insert Measures");
    program.picture("regions-inserted");

    select(1, 2, 1, 5);
    EXPECT_EQ(step([&] { program.press(kBackspaceKey); }), "Undo Delete Measures");
    program.picture("regions-deleted");
    EXPECT_EQ(CountMeasures(), 9);
    EXPECT_THAT(score->text(), testing::Not(testing::HasSubstr("crescendo")));
    EXPECT_TRUE(IsCurrentRegionEmpty());
}

TEST_F(RegionCommands, ResetOnlyTheSelectedSlursAndChangeOnlyTheMaskedLooksOfTuplets) {
    write("4/4 |\ntreble: 3:2/4(4c5 4d5 4e5) 2f5 | 2g5 2a5\n  shapes: slur 1.1-1.4, slur 2.1-2.2");
    for (const uint16_t number : {1, 2}) {
        SMARTSHAPE slur;
        ASSERT_TRUE(slur.Load(number));
        slur.set_slur_direction(kShapeBelow), slur.Save();
    }
    select(1, 1, 1, 1);
    EXPECT_EQ(choose(command("MUSl")), "Undo Remove Manual Adjustments");
    SMARTSHAPE first, second;
    first.Load(1), second.Load(2);
    EXPECT_EQ(std::pair(first.slur_direction(), second.slur_direction()),
              std::pair(kShapeAutomatic, kShapeBelow));

    int32_t entry = 0;
    int16_t index = 0;
    TUPLETDEF wanted, changed;
    ASSERT_TRUE(TUPLETDEF::SweepAll(entry, index) && wanted.LoadTupletDef(entry, index));
    const TupletData model{.tupHorz = 5, .tupStyle = kTupletRatio, .slope = 9};
    const TupletData mask{0, 0, 0, 0, 0, 1, 0, 0, 0, kTupletNumber, 0, 0, 0, 0, 0};
    EXPECT_TRUE(ChangeTuplets(GetCurrentRegion(false), model, mask));
    wanted.tupHorz = 5, wanted.set_number_style(kTupletRatio);
    EXPECT_TRUE(changed.LoadTupletDef(entry, index) && changed == wanted);
}

TEST_F(RegionCommands, KeepTheCaretWithItsMusic) {
    KCEntryCursor& caret = gSimpleEntryCursor;
    caret.SetCaretLocation(1, 7, 2048);
    select(1, 2, 2, 4);
    program.press(kDeleteKey);
    EXPECT_EQ(std::pair(caret.meas(), caret.odu()), std::pair(int16_t(4), ODU(2048)));
    select(1, 1, 3, 4);
    program.press(kDeleteKey);
    SetCurrentTool(TTID_SimpleEntry);
    EXPECT_EQ(std::pair(caret.meas(), caret.odu()), std::pair(int16_t(3), ODU(0)));
}

TEST_F(RegionCommands, KeepTheSameMusicSelectedInANewMetre) {
    const auto selected = [] {
        const TMXREGION region = GetCurrentRegion(false);
        return std::pair(region.start.measure, region.end.measure);
    };
    select(1, 2, 2, 4);
    step([] { DoMenuCommand(command("xT24")); });
    EXPECT_EQ(selected(), std::pair(int16_t(2), int16_t(7)));
    program.choose(command("undo"));
    EXPECT_EQ(selected(), std::pair(int16_t(2), int16_t(4)));
}

TEST_F(RegionCommands, LockMeasuresIntoSystemsAndLetThemGo) {
    constexpr int16_t kPerSystem = 3, kOneSystem = 4, kUnlock = 5, kCount = 6;
    const std::string unlocked = systems();
    const auto fit = [&](Script script) {
        EXPECT_EQ(step([&] { program.press('M', kCommand); }, {script}), "Undo Fit Measures");
        return systems();
    };
    select(1, 1, 2, 2);
    EXPECT_EQ(fit(answer({{kCount, "5"}}, {kPerSystem})), "1 6 11 ") << "one measure isn't meant alone";
    select(1, 1, 2, 3);
    EXPECT_EQ(fit(answer({}, {kOneSystem})), "1 2 4 6 11 ");
    program.picture("regions-fitted");
    program.press(kEscapeKey);
    EXPECT_EQ(fit(answer({}, {kUnlock})), unlocked);

    const AlertRecorder refused;
    EXPECT_EQ(choose(command("MEFi"), {[&](EDLG d) {
                         answer({{kCount, "0"}}, {kPerSystem})(d), press(d, kCancel);
                     }}),
              "");
    EXPECT_EQ(refused.alerts.size(), 1u);
}

TEST_F(RegionCommands, SpaceNotesAndSystems) {
    const int16_t spaced = MSPEC(2).width;
    for (const int16_t measure : {2, 3}) {
        MSPEC wide(measure);
        wide.width = 1500;
        wide.SaveMSPEC();
    }
    NewUpdateMusicView(0);
    select(1, 1, 2, 2);
    EXPECT_EQ(choose(command("MSpN")), "Undo Apply Note Spacing");
    EXPECT_EQ(MSPEC(2).width, spaced);
    EXPECT_EQ(MSPEC(3).width, 1500);

    EXPECT_EQ(choose(command("MRAd"), {count(50)}), "Undo Add Measures");
    SSPEC second(2);
    second.distanceBetweenSystems += 20;
    second.Save();
    ScaleMusicView(40);
    program.picture("regions-added");
    EXPECT_EQ(choose(command("PgSS")), "Undo Space Systems Evenly");
    program.picture("regions-even");

    // A paste leaves the width of the measure before, unless it brings a clef that shows there.
    for (const auto& [copied, stays] : {std::pair(3, true), std::pair(4, false)}) {
        write("4/4 C | | | |\ntreble: 1c5 | bass 1c3 | 1d3 | treble 1d5");
        MSPEC wide(1);
        wide.width = 1500;
        wide.SaveMSPEC();
        NewUpdateMusicView(0);
        select(1, 1, copied, copied), choose(command("copy")), select(1, 1, 2, 2), choose(command("past"));
        EXPECT_EQ(MSPEC(1).width == 1500, stays) << score->text();
    }
}

TEST_F(RegionCommands, ThatAreCancelledOrFailLeaveScoreAndSelection) {
    select(1, 2, 2, 4);
    const TMXREGION selected = GetCurrentRegion(false);
    const auto escape = [] {
        std::this_thread::sleep_for(
            std::chrono::milliseconds(220));  // keys are looked at five times a second
        robot::press_key(kEscapeKey);
    };
    const StUndoOff off;
    for (const Command code : {command("MECl"), command("xRDe"), command("MSpN"), command("MURs")})
        EXPECT_EQ(step([&] { escape(), DoMenuCommand(code); }), "");
    const AlertRecorder told;
    EXPECT_EQ(choose(command("MRIn"), {count(kMostMeasures)}), "");
    EXPECT_EQ(told.alerts.size(), 1u);
    EXPECT_TRUE(GetCurrentRegion(false) == selected);
}

TEST_F(RegionCommands, LeaveNoRecordBehindInAnyOrder) {
    ShowFullMeasureMessage = false;
    const AlertRecorder agreed;
    const auto until = std::chrono::steady_clock::now() + support::soak_time();
    for (unsigned seed = 0; seed < 4 || std::chrono::steady_clock::now() < until; ++seed) {
        std::mt19937 random(seed);
        const auto upto = [&](int n) { return int16_t(random() % unsigned(n)); };
        write(seed % 2 ? kWithPickup : kSong, seed % 2 ? 1024 : 0);
        view.SetTmxView(seed % 3 == 2 ? kScrollingView : kPageView);
        const bool in_part = seed % 4 == 3 || seed % 8 == 4;
        view.SetCurrentOrvenaPart(in_part);
        for (int round = 0; round < 8 && !HasFailure(); ++round) {
            const std::pair<Command, std::vector<Script>> commands[] = {
                {command("MECl"), {}},
                {command("xRDe"), {}},
                {command("MURs"), {}},
                {upto(2) ? command("copy") : command("cut "), {}},
                {command("past"), {}},
                {command("Inse"), {}},
                {command("MSpN"), {}},
                {command("PgSS"), {}},
                {command("MMCr"), {}},
                {command("xMb2"), {}},
                {upto(2) ? command("xKAM") : command("xKcm"), {}},
                {upto(2) ? command("xT34") : command("xT78"), {}},
                {command("xClS"), {clef_in_cell(upto(8), upto(3))}},
                {upto(2) ? command("xRcs") : command("xRc1"), {}},
                {upto(2) ? command("xRbr") : command("xRda"), {}},
                {command("MRAd"), {count(1 + upto(9))}},
                {command("MRIn"), {count(1 + upto(3))}},
                {command("METr"), {up_by(2 + upto(7), upto(2), upto(2))}},
                {command("MELa"), {first_layer_to_second(upto(2))}},
                {command("MEFi"), {answer({{6, "2"}}, std::vector(1, int16_t(3 + upto(3))))}},
            };
            const int kind = upto(std::size(commands));
            const auto first = int16_t(1 + upto(std::min<int>(CountMeasures(), 5)));
            const auto last = std::min(int16_t(first + upto(3)), CountMeasures());
            const auto top = int16_t(in_part ? 2 : 1 + upto(2));
            const ODU from = std::max(ODU(upto(2) * upto(8) * 512), GetMeasureStart(first));
            const ODU to = upto(2) ? kMeasureEnd : from + ODU(256 * (1 + upto(6)) - 1);
            SCOPED_TRACE(testing::Message() << "seed " << seed << ": command " << kind << " on " << first
                                            << ':' << from.value << '-' << last << ':' << to.value << '\n'
                                            << (StCurrentPart(0), score->text()));
            SelectRegion(
                MakeRegion(GetViewStaffList(), top, first, from, int16_t(top + upto(3 - top)), last, to));
            const auto& [code, answers] = commands[kind];
            if (program.state_of(code) == "enabled") choose(code, answers);
            // These stand in no menu of the bar.
            constexpr Command kInContextMenus[] = {command("xKAM"), command("xKcm"), command("xT34"),
                                                   command("xT78"), command("xClS"), command("xRcs"),
                                                   command("xRc1"), command("xRbr"), command("xRda")};
            if (!std::ranges::count(kInContextMenus, code)) continue;
            const int64_t sounding = sounding_time();
            step([code] { DoMenuCommand(code); }, answers);
            EXPECT_EQ(sounding_time(), sounding);
        }
    }
}
