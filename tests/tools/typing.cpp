// Entering music at the caret, with the default keys, in the whole program.
#include <gtest/gtest.h>

#include <random>

#include "app/editing/measures/measures.h"
#include "app/editing/region_highlight.h"
#include "app/shell/commands/layer_switch.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/life/open_requests.h"
#include "app/shell/life/program_options.h"
#include "app/shell/message_bar.h"
#include "app/shell/music_view.h"
#include "app/tools/simple_entry/caret.h"
#include "app/tools/simple_entry/edited_frame.h"
#include "app/tools/simple_entry/options.h"
#include "app/tools/simple_entry/tool_state.h"
#include "engine/records/staff_lists.h"
#include "engine/score/entries/entry_measures.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/staves/staff.h"
#include "engine/score/time/regions.h"
#include "engine/store/open_documents.h"
#include "engine/store/undo/undo_history.h"
#include "platform/event_loop.h"
#include "platform/windows/alerts.h"
#include "platform/windows/menus.h"
#include "platform/windows/windows.h"
#include "support/records.h"
#include "support/support.h"
#include "tools/simple_entry_test.h"

using namespace platform;

namespace {

KCEntryCursor& caret = gSimpleEntryCursor;

class Typing : public SimpleEntryTest {
protected:
    static void with_pickup() { SetPickup(1024); }
    static std::string time() {
        return std::to_string(caret.meas()) + ":" + std::to_string(caret.odu().value);
    }
    bool can(int32_t code) { return program.state_of(code) == "enabled"; }
};

}  // namespace

TEST_F(Typing, AStartWithoutAFileIsReadyForIt) {
    TamsorStartupAction = kStartWithDefaultDocument;
    BeginWork({});
    run_waiting();
    EXPECT_EQ(GetOpenedToolID(), TTID_SimpleEntry);
    EXPECT_EQ(program.state_of(command("PaSi")), "checked");
    EXPECT_EQ(program.state_of(command("PaSR")), "checked");
    EXPECT_TRUE(caret.shown());
    EXPECT_EQ(time(), "1:0");
    EXPECT_NE(GetMessage().find("A to G"), std::string::npos);
    program.picture("first-start");

    act("#5 C . #4 D #5 E 3 5 0  #4 F = 9 G A #5 B - T B #4 Alt+R");
    act("Alt+R #3 A G F E #6 D #5 C #7 Shift+Up");
    program.picture("first-notes");
    GetCurrentMusicView()->SetTmxView(kScrollingView);
    GetCurrentMusicView()->Scale(200);
    act("#3 Up Up Up");
    program.picture("caret-in-scroll-view");
}

TEST_F(Typing, EntersAndOverwrites) {
    const struct {
        const char *before, *keys, *after, *time;
        int position = 0;
        TMXTOOLID button = TTID_None;
    } kCases[] = {
        {"", "#5 C D #4 E 0 #5 F", "4c5 4d5 8e5 8r 4f5", "2:0"},
        {"", "#5 F = F G - .", "4f#4 4f#4 4.gb4", "1:3584"},
        {"", "#5 F = 8 Shift+8", "4f#4+f#5", "1:1024"},
        {"", "#6 C T 0", "2c5 2r", "2:0"},
        {"", "#6 C 3 Shift+G Shift+Up Shift+G T G", "2g4+c5+e5+g5~ 2~g5", "2:0"},
        {"", "C 9 D E F", "3:2/8(8c5 8d5 8e5) 8f5", "1:1536"},
        {"", "Ctrl+9 C", "3:2/8(8c5 8r 8r)", "1:341"},
        {"2a4 2a4", "C", "g8c5 2a4 2a4", "1:0", 0, kGraceNoteTool},
        // What is covered goes, what is left keeps its time.
        {"2a4 2b4", "#5 C", "4c5 4r 2b4", "1:1024"},
        {"4a4 4b4 2d5", "#6 Shift+. C", "2.c5 4d5", "1:3072"},
        {"1a4", "#5 Shift+. C", "4.c5 8r 2r", "1:1536"},
        {"2a4~ 2~a4", "#6 C", "2a4 2c5", "2:0", 2048},
        {"3:2/8(8a4 8a4 8a4) 4b4 2r", "#5 C", "4c5 4b4 2r", "1:1024"},
        {"4a4 3:2/4(4a4 4a4 4a4) 4b4", "#6 C", "2c5 4r 4b4", "1:2048"},
        // A longer note that began before the caret sounds until there.
        {"1a4~ | 1~a4", "#5 C", "2a4 4c5 4r | 1a4", "1:3072", 2048},
        {"1a4", "#5 C", "2a4~ 8~a4 4c5 8r", "1:3584", 2560},
        {"1r", "#6 C", "2r 2c5", "2:0", 2048},
        // A third into the beat, as another layer's triplet left it.
        {"1a4", "#5 C", "4c5 2.r", "1:1024", 341},
        {"4a4 4b4 2d5", "#5 Right Right 0 G", "4a4 4r 4g4 4r", "1:3072"},
        // Over the barline, with its accidental.
        {"2a4 4a4 | 4b4 4b4 2b4", "#6 Alt+= F", "2a4 4a4 4f#4~ | 4~f#4 4b4 2b4", "2:1024", 3072},
        // Only pitches, from note to note.
        {"4.a4 8r 2a4 | 1a4", "C D", "4.c5 8r 2d5 | 1a4", "2:0", 0, kRepitchTool},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(std::string(c.before) + " / " + c.keys);
        open(std::string("4/4 C |\ntreble: ") + c.before);
        if (c.button != TTID_None) SetCurrentTool(c.button);
        caret.SetCaretLocation(1, 1, ODU(c.position));
        act(c.keys);
        EXPECT_EQ(music(), c.after);
        EXPECT_EQ(time(), c.time);
        EXPECT_EQ(support::lost_records(), "");
    }
}

TEST_F(Typing, ATupletStaysWholeWhenItsEntriesChange) {
    const std::string triplet = "3:2/8(8c5 8d5 8e5) ";
    expect_music({
        {triplet + "8f5 8g5", "Right Right Del", "3:2/8(8c5 8e5 8f5) 8g5"},
        {triplet + "4f5", "Right Right Del Del", "3:2/8(8c5 8r 8e5) 4f5"},
        {triplet + triplet, "eraser 1.2:d5", "3:2/8(8c5 8r 8e5) 3:2/8(8c5 8d5 8e5)"},
        {triplet + "4f5", "Right Right Alt+3", "3:2/8(8c5 16d5 16r 8e5) 4f5"},
        {triplet + "2.f5", "Right . Right Alt+3", "3:2/8(8.c5 16d5 8e5) 2.f5"},
        {triplet + "2.f5", "Ctrl+9 C D .", "3:2/8(8c5 8.d5 16e5) 2.f5"},
        {triplet + "2.f5", "Ctrl+9 C D E .", triplet + "2.f5"},
        {triplet + "2.f5", "half +dot 1.3:e5", triplet + "2.f5"},
        {"3:2/8(8c5 8d5 8r) 2.f5", "Right .", "3:2/8(8.c5 8d5 16r) 2.f5"},
        {triplet + "4f5", "Right Alt+5", "3:2/8(4c5 8d5) 8e5 4f5"},
        {"3:2/8(8c5 8r 8r) 2.f5", "Right Alt+5", "3:2/8(4c5 8r) 2.f5"},
        {"4r 4r 2r", "C 9", "3:2/8(8c5 8r 8r) 2r"},
        {"4c5 4d5 2e5", "Right 9", "3:2/4(4c5 4d5 4r) 2e5"},
        // Without the tuplet, or with the second voice in the first, the measure would be too full.
        {"5:4/16(16c5 16r 16r 16r 16r) 2.f5", "Right Del", "16r 16r 16r 16r 2.f5"},
        {"6:4/16(16c5 16r 16r 16r 16r 16r) 2.f5", "Right Del Del", "4r 2.f5"},
        {"4c5 {4c4 2d4} 2.e5", "Alt+1.1:c5 Del", "4r {4c4 2d4} 2.e5"},
    });
}

TEST_F(Typing, WhatIsBehindTheNoteJustTypedKeepsItsTime) {
    expect_music({
        {"4c5 4d5 4e5 4f5", "#5 C B Del D", "4c5 4d5 4e5 4f5"},
        {"4c5 4d5 4e5 4f5", "#5 C B B Del Del D", "4c5 4d5 4r 4f5"},
        {"4c5 4d5 4e5 4f5 | 2g5 2a5", "#6 C . F Del", "2.c5 | 4r 4r 2a5"},
        {"4a4 4b4 2d5", "#5 C .", "4.c5 8b4 2d5"},
        {"4a4 4b4 2d5", "#5 C Alt+4", "8c5 8r 4b4 2d5"},
        {"", "#6 C D .", "2c5 2d5~ | 4~d5"},
        {"", "C 9 Del Del D", "8d5"},
        {"4c5 4d5 4e5 4f5\n  shapes: slur 1.1-1.3", "#5 C #6 D", "4c5 2d5 4f5\n  shapes: slur 1.1-1.2"},
        // One that was chosen leaves no gap.
        {"4c5 4d5 4e5 4f5", "Alt+1.2:d5 Del", "4c5 4e5 4f5"},
    });
}

TEST_F(Typing, LettersStayNearTheColoredNoteOrTheClick) {
    expect_music({
        {"2c4 2c6", "Alt+1.2:c6 D", "2c4 2d6"},
        {"2c4 2c6", "Alt+1.2:c6 Left Alt+Up Return D", "2d4 8d4 4.r"},
        {"2c5 2c5", "half 1:c4 D", "2c5 2c5 | 2d4"},
        {"", "#6 C 8 D 8", "2c5+c6 2d5+d6"},
        // Also when others that were typed are gone or moved.
        {"", "#5 C F B Del C", "4c5 4f5 4c5"},
        {"", "#5 C 0 A E Del Del F", "4c5 4r 4f5"},
        {"", "#5 C Shift+E Shift+G B Del B", "4c5+e5+g5 4b5"},
        {"", "#5 C Shift+F Del B", "4c5 4b4"},
        {"", "#5 C Alt+Up G", "4d5 4g5"},
        {"", "#5 C 0 Alt+Up Alt+Up G", "4c5 4r 4g4"},
    });
}

TEST_F(Typing, TiedNotesKeepOnePitch) {
    expect_music(
        {
            {"", "#6 C . F =", "2.c5 4f#5~ | 4~f#5"},
            {"2c5 4c5+e5~ 4~e5~ | 1~e5~ | 4~e5 4e5", "Alt+2.1:e5 -",
             "2c5 4c5+eb5~ 4~eb5~ | 1~eb5~ | 4~eb5 4e5"},
            {"2c5~ 2~c5", "Right Right E", "2c5 2e5"},
            {"2c5~ 2~c5", "repitch E E", "2e5~ 2~e5"},
            {"2c5~ 4~c5 4d5", "repitch E F", "2e5~ 4~e5 4f5"},
            {"4a4 4b4 2a4", "#5 +tie C D Shift+C", "4c5~ 4~c5+d5 2a4"},
            {"", "#6 G T A", "2g4 2a4"},
            {"", "#7 C 3 5 Ctrl+A T C 3 5", "1c5~+e5~+b5~ | 1~c5+~e5+~b5"},
            {"", "#6 C 3 Ctrl+A T C Alt+1.1:c5 T Right 3", "2c5+e5 2c5+e5"},
            {"2c5~ 2~c5", "Alt+1.1:c5 Alt+Up", "2d5 2c5"},
            {"1c5~ | 1~c5", "Alt+2.1:c5 Alt+Up", "1c5 | 1d5"},
            {"| 1d5~ | 1~d5", "Alt+2.1:d5 E", "| 1e5~ | 1~e5"},
            {"2r 2e5~ | 2~e5~ 2~e5", "Alt+2.1:e5 SEes", "2r 2fb5~ | 2~fb5~ 2~fb5"},
        },
        "4/4 C | | Bb");
}

TEST_F(Typing, ANoteOverTheBarlineChangesAsOne) {
    expect_music(
        {
            {"", "#6 C . F 3 Shift+A", "2.c5 4f5~+a5~ | 4~f5+~a5"},
            {"", "#6 C . F 3 Ctrl+Z 5", "2.c5 4f5~+c6~ | 4~f5+~c6"},
            {"", "#6 C . F 3 Del", "2.c5 4f5~ | 4~f5"},
            {"", "#6 C . F Alt+Up T", "2.c5 4g5~ | 4~g5~"},
            {"", "#6 C . F Esc G", "2.c5 4g5~ | 4~g5"},
            {"", "#6 C . F R", "2.c5 4r | 4r"},
            {"", "#6 C . 0 . Shift+F", "2.c5 4f5~ | 2~f5"},
            {"", "#6 C . F Del", "2.c5"},
            {"", "#6 C . F . G", "2.c5 4f5~ | 2~f5 2g5"},
            {"", "#6 C . F Alt+5 G", "2.c5 4f5 | 2g5"},
            {"", "#5 C . #7 C . 3", "4.c5 8c5~+e5~ 2~c5~+~e5~ | 2..~c5+~e5"},
            // The accidental before the barline counts.
            {"", "#6 F = #5 C #6 C 4", "2f#4 4c4 4c4~+f#4~ | 4~c4+~f#4"},
            // It holds for the tied note alone.
            {"", "#6 C . F = F", "2.c5 4f#5~ | 4~f#5 2f5"},
            // What isn't typed as one note isn't changed as one.
            {"", "#7 C T C 3", "1c5~ | 1~c5+e5"},
            {"", "#6 C . F Left Left Right 3", "2.c5 4f5~ | 4~f5+a5"},
        },
        "4/4 C | | Bb");
}

TEST_F(Typing, AMultimeasureRestIsPassedOverOrMakesRoom) {
    const struct {
        const char *script, *focus;
        int16_t rest_starts;
    } kCases[] = {{"#7 C", "caret 1/6@0", 2},
                  {"#7 C Left", "1/1.1:1", 2},
                  {"#6 C . D", "caret 1/2@1", 3},
                  {"quarter 2:c5 Return", "caret 1/2@1", 3}};
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.script);
        open("4/4 C | | | | | |\ntreble:\nrest 2-5");
        act(c.script);
        EXPECT_EQ(focus(), c.focus);
        EXPECT_EQ(MULTIMEASREST(c.rest_starts).endMeasure, 6);
    }
}

TEST_F(Typing, OtherKindsOfStaffHaveTheirOwnPitches) {
    expect_music({{"", "#5 F = F Shift+C", "4e4 4bb3+e4"}}, "4/4 C |", on_first_staff([](STAFFSPEC& staff) {
                     staff.transposition = STAFF_TRANSPOSITION::by_chromatic(1, 0);
                 }));
    // Bass drum, snare and hi-hat, whatever the key. The nearest G has no drum.
    expect_music({{"\ndrums 1", "F Shift+Up Down Down Down Return G", "8b1 8d2 8f#2"}}, "4/4 D |");
    // A letter means the drum that it meant last, until the caret is led to another one.
    expect_music({{"\ndrums 1", "F C F F Shift+Up F", "8b1 8d2 8b1 8b1 8eb3"}}, "4/4 C |");
    // Changed to a rest and back, it is the same drum and the same string.
    expect_music({{"\ndrums 1", "F R R 0 Left R", "8b1 8d2"},
                  {"\ndrums 1", "Alt+1:c4 G", "8f#2"},
                  {"\ntablature 1", "5 #3 R R", "8c3"}});
    expect_music({{"\ntablature 1", "1 #3 2 #5 Alt+3 Alt+#2 Tab 4 Ctrl+#2", "8g4 8a3+e4 8r 8d4"}});
}

TEST_F(Typing, ButtonsCombine) {
    const struct {
        std::vector<TMXTOOLID> chosen, on;
    } kCases[] = {
        {{kQuarterNoteTool, kDotTool, kQuarterNoteTool}, {kDotTool}},
        {{kSharpTool, kFlatTool}, {kEighthNoteTool, kFlatTool}},
        {{kSharpTool, kTieTool, kDotTool, kHalfRestTool}, {kDotTool, kHalfRestTool}},
        {{kHalfRestTool, kTieTool}, {kTieTool}},
        {{kSharpTool, kSharpTool}, {kSharpTool}},  // a double click
        {{kDotTool, kEraserTool}, {kEraserTool}},
        {{kDotTool, kEraserTool, kEighthNoteTool}, {kEighthNoteTool, kDotTool}},
        {{kDotTool, kRepitchTool}, {kRepitchTool}},
    };
    open("4/4 C\ntreble:");
    for (const auto& [chosen, on] : kCases) {
        gSimpleToolState = {};
        for (const TMXTOOLID button : chosen) gSimpleToolState.SetSimpleToolState(button);
        std::vector<TMXTOOLID> shown;
        for (int32_t button = kEraserTool; button <= k128thRestTool; ++button)
            if (IsToolShownAsOn(TMXTOOLID(button))) shown.push_back(TMXTOOLID(button));
        EXPECT_EQ(shown, on);
    }
    act("eraser");
    Document::OpenDocument({}, kNewFromDefaults);
    EXPECT_TRUE(IsToolShownAsOn(kEighthNoteTool)) << "a new score begins with notes";
}

TEST_F(Typing, UndoTakesTheCaretBack) {
    open("4/4 C\ntreble: 4a4 4a4 4a4");
    caret.SetCaretLocation(1, 1, 3072);
    act("#7 C");
    EXPECT_EQ(music(), "4a4 4a4 4a4 4c5~ | 2.~c5");
    act("Ctrl+Z");
    EXPECT_EQ(CountMeasures(), 1);
    EXPECT_EQ(time(), "1:3072");
    EXPECT_FALSE(can(command("undo")));

    // Walking is no step, and costs no redo.
    act("Left Left Return");
    EXPECT_TRUE(can(command("redo")));
    const std::string moved = time();
    EXPECT_NE(moved, "1:3072");
    act("#4 G");
    const std::string typed = time();
    act("Ctrl+Z");
    EXPECT_EQ(time(), moved);
    EXPECT_TRUE(caret.shown());
    program.choose(command("redo"));
    EXPECT_EQ(time(), typed);
}

TEST_F(Typing, APickupStartsLate) {
    open("4/4 C |\ntreble:", with_pickup);
    EXPECT_EQ(time(), "1:3072");
    act("#6 C Del");
    EXPECT_EQ(time(), "1:3072");
    act("#4 G #5 C");
    EXPECT_EQ(music(), "8g4 8c5~ | 8~c5");

    int16_t measure = 2;
    const int32_t first = EditedFrame(1, 1).entry(0)->entnum;
    EXPECT_FALSE(IsEntryInFrameRange(1, measure, 0, 1, first));
    EXPECT_TRUE(IsEntryInFrameRange(1, measure, 0, -1, first));
    EXPECT_EQ(measure, 1);
}

TEST_F(Typing, ALayerStartsMidMeasureOnlyIfItMay) {
    for (const bool may : {false, true}) {
        open("4/4 C |\ntreble: 2a5 2a5");
        gSimpleLaunchLayerMidMeas = may;
        caret.SetCaretLocation(1, 1, 2048);
        LayerSwitch(1);
        EXPECT_EQ(time(), may ? "1:2048" : "1:0");
        act("#5 G");
        EXPECT_EQ(time(), may ? "1:3072" : "1:1024");
        act("Del");
        EXPECT_EQ(music(), "2a5 2a5");
    }
}

TEST_F(Typing, LeavingFillsTheMeasureUnlessItClosesAsItWasSaved) {
    for (const bool saved : {false, true})
        for (const bool closes : {false, true}) {
            open("4/4 C |\ntreble:");
            act("#6 C");
            if (saved) SetCurrentOrvenaDocumentDirtyFlag(kDocumentClean);
            closes ? void(CloseCurrentTool()) : SetCurrentTool(TTID_Selection);
            EXPECT_EQ(music(), saved && closes ? "2c5" : "2c5 2r");
            SetCurrentTool(TTID_SimpleEntry);
        }
}

TEST_F(Typing, TheCaretStaysBehindItsMusic) {
    const auto in = [&](int16_t measure, Command code) {
        SelectRegion(MakeRegion(kScoreStaves, 1, measure, 0, 1, measure, ODU::max()));
        program.choose(code);
    };
    constexpr Command kClear = command("MECl"), kDelete = command("MRDe");
    const auto undo = [&] { program.choose(command("undo")); };
    const struct {
        std::function<void()> meanwhile;
        const char* music;
    } kCases[] = {
        {[] { AddMeasures({.before = 1}); }, "| 2c5 2d5 | 2e5 2b4"},
        {[&] { in(1, kDelete), undo(); }, "2c5 2d5 | 2e5 2b4"},
        {[&] { in(2, kClear), undo(); }, "2c5 2d5 | 2e5 2b4"},
        {[&] { in(2, kClear), in(2, kClear), undo(); }, "2c5 2d5 | 2e5 2b4"},
        {[&] { in(2, kClear), caret.SetCaretLocation(1, 3, 0), undo(); }, "2c5 2d5 | 2e5 2r | 2b4"},
        // The next steps undone are the rests and the last note.
        {[&] { in(2, kDelete), undo(), undo(); }, "2c5 2d5 | 2e5 2b4"},
        {[&] { in(2, kDelete), undo(), undo(), undo(); }, "2c5 2d5 | 2b4"},
        {[&] { undo(), undo(), AddMeasures({.before = 1}); }, "| 2c5 2d5 | 2b4"},
        {[&] { in(2, kClear), AddMeasures({.before = 1}); }, "| 2c5 2d5 | 2b4"},
        // What is pasted may get the numbers of what was cleared or undone.
        {[&] { in(2, kClear), in(1, command("copy")), in(3, command("past")); }, "2c5 2d5 | 2b4 | 2c5 2d5"},
        {[&] { undo(), undo(), in(1, command("copy")), in(3, command("past")); }, "2c5 2d5 | 2b4 | 2c5 2d5"},
        {[&] { in(2, kClear), in(1, command("copy")), in(2, command("Inse")); }, "2c5 2d5 | 2c5 2d5 | 2b4"},
    };
    for (const auto& [meanwhile, after] : kCases) {
        SCOPED_TRACE(after);
        open("4/4 C | | |\ntreble:");
        act("#6 C D E");
        SetCurrentTool(TTID_Selection);
        meanwhile();
        SetCurrentTool(TTID_SimpleEntry);
        act("B");
        EXPECT_EQ(music(), after);
    }
}

TEST_F(Typing, TheCaretStaysInEmptyMeasures) {
    const struct {
        int16_t caret_at;
        std::function<void()> meanwhile;
        const char* music;
    } kCases[] = {{2, [] { AddMeasures({.before = 2}); }, "1c5 | 1b4 | 1d5 | | | | 1e5 | 1f5"},
                  {5,
                   [&] {
                       SelectRegion(MakeRegion(kScoreStaves, 1, 4, 0, 1, 5, ODU::max()));
                       program.choose(command("MRDe"));
                   },
                   "1c5 | 1d5 | 1b4 | 1e5 | 1f5"},
                  // Music is put in between, and more into the middle of that.
                  {3,
                   [&] {
                       for (const int16_t last : {2, 1}) {
                           SelectRegion(MakeRegion(kScoreStaves, 1, 1, 0, 1, last, ODU::max()));
                           program.choose(command("copy"));
                           SelectRegion(MakeRegion(kScoreStaves, 1, int16_t(5 - last), 0, 1,
                                                   int16_t(5 - last), ODU::max()));
                           program.choose(command("Inse"));
                       }
                   },
                   "1c5 | 1d5 | 1c5 | 1c5 | 1d5 | 1b4 | | | 1e5 | 1f5"},
                  // The last measure goes with the note that had added it.
                  {7,
                   [&] {
                       SetCurrentTool(TTID_SimpleEntry);
                       act("#7 A A");
                       SetCurrentTool(TTID_Selection);
                       program.choose(command("undo"));
                   },
                   "1c5 | 1d5 | | | | 1e5 | 1a4 | 1b4"}};
    for (const auto& [caret_at, meanwhile, after] : kCases) {
        open("4/4 C | | | | | |\ntreble: 1c5 | 1d5 | | | | 1e5 | 1f5");
        caret.SetCaretLocation(1, caret_at, 0);
        SetCurrentTool(TTID_Selection);
        meanwhile();
        SetCurrentTool(TTID_SimpleEntry);
        act("#7 B");
        EXPECT_EQ(music(), after);
    }
}

TEST_F(Typing, AMeasureWithoutLengthHasTheDefaultMetre) {
    open("4/4 C\ntreble:");
    MSPEC measure(1);
    measure.beats = 0;
    measure.SaveMSPEC();
    act("#6 C D E");
    EXPECT_EQ(music(), "2c5 2d5 | 2e5");
}

TEST_F(Typing, ARefusedMoveAddsNoMeasure) {
    open("4/4 C |\ntreble: 1a4\nbass: 1a3");
    STAFFSPEC hidden(2);
    hidden.staffOptions |= kStaffIsHidden;
    hidden.SaveStaffSpec(2);
    const std::string before = support::all_records();
    EXPECT_FALSE(caret.CaretMoveTo(2, 2, 4096));
    EXPECT_EQ(support::all_records(), before);
    EXPECT_EQ(time(), "1:0");
}

TEST_F(Typing, TwoInTheTimeOfThreeTakeItFromRests) {
    const auto two_in_three = [] {
        TUPLETDEF duplet = GetDefaultSimpleTuplet();
        duplet.symbolicNum = 2, duplet.refNum = 3;
        SetDefaultSimpleTuplet(duplet);
    };
    expect_music(
        {
            {"8c5 8d5 8e5 8f5 8g5 8a5", "tuplet 1.1:c5", "8c5 8d5 8e5 8f5 8g5 8a5"},
            {"8c5 8d5 8r 8f5 8g5 8a5", "tuplet 1.1:c5", "2:3/8(8c5 8d5) 8f5 8g5 8a5"},
            {"8c5 8d5 8r 4.r", "tuplet 1.2:d5", "8c5 2:3/8(8d5 8r) 4r"},
            {"2.r", "C 9 D", "2:3/8(8c5 8d5) 4.r"},
            {"8c5 8d5 8e5", "tuplet 1.1:c5", "2:3/8(8c5 8d5) 8e5"},
        },
        "6/8 C |", two_in_three);
}

TEST_F(Typing, ATupletOfNoNotesIsRefused) {
    open("4/4 C |\ntreble:");
    TUPLETDEF none = GetDefaultSimpleTuplet();
    none.symbolicNum = 0;
    SetDefaultSimpleTuplet(none);
    act("C 9 Ctrl+9 D");
    EXPECT_EQ(music(), "8c5 8d5");
}

TEST_F(Typing, AnyKeysCanBeUndone) {
    const char* const kKeys[] = {"A",           "B",       "C",
                                 "D",           "E",       "F",
                                 "G",           "C",       "E",
                                 "G",           "0",       "0",
                                 "Return",      "Return",  "#2",
                                 "#3",          "#4",      "#4",
                                 "#5",          "#5",      "#6",
                                 "#7",          "Alt+3",   "Alt+5",
                                 "Alt+7",       ".",       "Shift+.",
                                 "=",           "-",       "N",
                                 "Alt+=",       "T",       "Ctrl+Shift+T",
                                 "9",           "Ctrl+9",  "3",
                                 "Shift+6",     "Shift+D", "R",
                                 "Alt+R",       "Del",     "Alt+Del #4",
                                 "\\",          "/",       "L",
                                 "Left",        "Left",    "Left",
                                 "Right",       "Right",   "Up",
                                 "Shift+Down",  "Alt+Up",  "Ctrl+Left",
                                 "Ctrl+Right",  "Ctrl+Up", "Ctrl+Down",
                                 "Ctrl+Return", "Ctrl+A",  "Esc",
                                 "Ctrl+Z",      "Ctrl+Z"};
    const std::function<void(unsigned)> kOtherActs[] = {
        [&](unsigned) { program.choose(command("redo")); },
        [](unsigned n) { LayerSwitch(int16_t(n % 3)); },
        [](unsigned n) { SetCurrentTool(n % 3 ? kGraceNoteTool : kRepitchTool); },
        [](unsigned) { ClickTool(kQuarterNoteTool, 0, true); },
        [](unsigned) { DocumentWindow::all().back()->Activate(); },
        [](unsigned n) { GetCurrentMusicView()->SetTmxView(n % 2 ? kPageView : kScrollingView); },
        [](unsigned n) { gSimpleLaunchLayerMidMeas = n % 2, sECheckExtraNotes = n % 3; }};
    AlertRecorder alerts;
    const int32_t levels = SetMaxUndoLevels(0);
    const auto end = std::chrono::steady_clock::now() + support::soak_time();
    for (unsigned seed = 1; !HasFailure() && (seed <= 2 || std::chrono::steady_clock::now() < end); ++seed) {
        std::mt19937 random(seed);
        open("4/4 D | 6/8 Bb | 2/4\ntreble: 4a4~ | 4.~a4 8b4 {8g4 8f4} 4c5 | 3:2/4(4c5 4r 4e5)\nbass:",
             seed % 2 ? with_pickup : nullptr);
        program.choose(command("NWin"));
        const std::string first = score->text();
        std::string done = "seed " + std::to_string(seed) + ":";
        for (int step = 0; step < 150 && !HasFailure(); ++step) {
            if (GetOpenedToolID() != TTID_SimpleEntry) SetCurrentTool(TTID_SimpleEntry);
            const char* keys = random() % 8 ? kKeys[random() % std::size(kKeys)] : nullptr;
            done += std::string(" ") + (keys ? keys : "*");
            keys ? act(keys) : kOtherActs[random() % std::size(kOtherActs)](unsigned(random()));
            EXPECT_EQ(support::lost_records(), "") << done << '\n' << score->text();
        }
        while (can(command("undo"))) program.choose(command("undo"));
        EXPECT_EQ(score->text(), first) << done;
        EXPECT_TRUE(alerts.alerts.empty()) << done;
    }
    SetMaxUndoLevels(levels);
}
