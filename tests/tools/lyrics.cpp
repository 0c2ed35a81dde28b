// The Lyrics tool: typing, and the modes and dialogs that no command of this edition reaches.
#include <gmock/gmock.h>

#include <random>
#include <sstream>

#include "app/dialogs/answers.h"
#include "app/dialogs/dialog.h"
#include "app/editing/region_highlight.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/message_bar.h"
#include "app/shell/music_view.h"
#include "app/shell/view_positions.h"
#include "app/tools/edition.h"
#include "app/tools/lyrics/assignments.h"
#include "app/tools/lyrics/click_assignment.h"
#include "app/tools/lyrics/collisions.h"
#include "app/tools/lyrics/lyric_baselines.h"
#include "app/tools/lyrics/lyric_options.h"
#include "app/tools/lyrics/open_syllable.h"
#include "app/tools/lyrics/shifting.h"
#include "app/tools/lyrics/syllable_handles.h"
#include "app/tools/selection_table.h"
#include "app/tools/shapes/shape_handles.h"
#include "engine/engraving/items/lyric_lines.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/layout/asks.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/records/text_kinds.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/find_entries.h"
#include "engine/reports/page_space.h"
#include "engine/score/frames/layers.h"
#include "engine/score/marks/baselines.h"
#include "engine/score/marks/smart_shape.h"
#include "engine/score/measures/measure.h"
#include "engine/score/time/regions.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/store/undo/edits.h"
#include "engine/text/syllable_edits.h"
#include "engine/text/syllables.h"
#include "engine/utility/scoped_value.h"
#include "engine/utility/texts/texts.h"
#include "engine/utility/texts/unicode.h"
#include "platform/clipboard.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/event_loop.h"
#include "platform/files/resources.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "platform/windows/windows.h"
#include "support/program.h"
#include "support/records.h"
#include "support/score_picture.h"
#include "support/score_text.h"
#include "support/support.h"
#include "texts/10109-typing.h"
#include "texts/2200-region-edits.h"

using namespace platform;

namespace {

class Lyrics : public testing::Test {
protected:
    Lyrics() { open(""); }
    ~Lyrics() override {
        SetLyricMode(kTypeIntoScore);
        LyTag = kVerseTag, LyNumb = LySyll = LyShiftDir = 1, LyShiftMode = kShiftToFreeNote;
    }

    // Notes count from 1 through all measures, and on through the second staff.
    void open(const std::string& below, const std::string& notes = "4c5 4d5 4e5 4f5 | 4g5 4e5 4d5 4c5",
              const std::string& more_measures = "") {
        SetCurrentTool(TTID_Selection);
        score.reset();
        score.emplace("4/4 | |" + more_measures + "\ntreble: " + notes + below,
                      document.front_window().GetDocumentID());
        SetupTamsorFonts();
        PackGlobalsUnlogged();
        UpdateHyphensAndWordExtensions(true, true, 0, true);
        view.Invalidate();
        SetCurrentTool(TTID_Lyric);
        settle();
    }
    void settle() {
        run_waiting();
        view.page_cache();
        view.SyncMusicOrigin();
    }
    std::vector<ENTREPORT> drawn() {
        settle();
        std::vector<ENTREPORT> all;
        for (const int16_t staff : AllStaves())
            for (int16_t i = 0; const IMTREPORT* cell = GetIMTReport(i); ++i)
                for (const ENTREPORT& entry : cell->entries)
                    if (cell->cell.staff == staff && entry.entnum) all.push_back(entry);
        return all;
    }
    int32_t entry(size_t note) { return drawn().at(note - 1).entnum; }
    static Point middle(const EBOUNDRECT& r) {
        return ToViewPoint(
            page_to_device({to_ovpu((r.left + r.right) / 2), to_ovpu((r.top + r.bottom) / 2)}));
    }
    Point syllable(size_t note) {
        return middle(drawn().at(note - 1).attached.list<Lyric_Object>()[0].bounds);
    }
    Point handle(size_t index) {
        return settle(), ToViewPoint(SelectTable().all().at(index).GetDevicePoint());
    }
    void click(Point place, uint16_t modifiers = 0) { robot::click(view, place, modifiers), settle(); }
    void click(size_t note, uint16_t modifiers = 0) { click(middle(drawn().at(note - 1).bounds), modifiers); }
    void drag(Point from, double right, double down) {
        robot::drag(view, from, {from.x + right, from.y + down}), settle();
    }
    void type(const std::string& text) { robot::commit(text), settle(); }
    void keys(const std::string& names) {
        std::istringstream words(names);
        for (std::string word; words >> word;)
            word.ends_with("Space") ? program.press(kSpaceKey, support::take_modifiers(word))
                                    : program.type(word);
    }
    void paste(const std::string& text) {
        clear_clipboard(), put_on_clipboard(kPlainText, text);
        keys("Ctrl+V"), settle();
    }
    void undo() { program.choose(command("undo")); }

    // A word for each note, "." without a syllable.
    std::string sung(LyricName lyric = {}) {
        std::string words;
        for (const ENTREPORT& note : drawn()) {
            const auto assignment = AssignmentOf(note.entnum, lyric);
            words += (assignment ? word(lyric, assignment->syllable) : ".") + " ";
        }
        return words.substr(0, words.find_last_not_of(". ") + 1);
    }
    static std::string word(LyricName lyric, int syllable) {
        const LyricBlock block = GetLyricBlock(lyric_text_kind(lyric.tag), uint16_t(lyric.number), syllable);
        return to_utf8(block.read()) + std::string(block.ending() != kEndInBlank, block.ending());
    }
    static std::string verse() {
        std::string words;
        for (int i = 1; i <= CountSyllables(kVerseText, 1); ++i) words += (i > 1 ? " " : "") + word({}, i);
        return words;
    }
    LYRDATA under(size_t note, LyricName lyric = {}) { return AssignmentOf(entry(note), lyric).value(); }
    static void picture(EDLG dialog, const std::string& name) {
        run_waiting();
        dialog.form()->picture().save(support::picture_path(name));
    }

    support::Program program;
    Document& document = *Document::OpenDocument({}, kNewFromDefaults);
    MusicView& view = document.front_window().GetMusicView();
    std::optional<support::Score> score;
};

// ---- typing

TEST_F(Lyrics, KeysLeadFromNoteToNote) {
    const struct {
        size_t note;
        std::string keys, sung, field;
    } cases[] = {
        {4, "X Space", "a b- c x d", "d"},
        {1, "Right Right End O -", "a bo- c . d", "c"},
        {2, "Return Tab", "a b- c . d", ""},
        {2, "Shift+Return", "a b- c . d", "c"},
        {2, "Space", "a b c . d", "c"},
        {2, "Backspace Space", "a . c . d", "c"},
        {4, "Backspace Home O Del Shift+Space", "a b- o . d", "b"},
        {5, "Left Left Y Z Left Shift+Backspace Ctrl+Right Right", "a b- c z d", "d"},
        {8, "E Space F Esc", "a b- c . d . . ef", "closed"},
        {1, "End Shift+Left Ctrl+X Right Ctrl+V Esc", ". a- c . d", "closed"},
    };
    for (const auto& [note, typed, expected, field] : cases) {
        SCOPED_TRACE(typed);
        open("\n  verse 1: a b- c _ d");
        click(note);
        keys(typed);
        EXPECT_EQ(sung(), expected);
        EXPECT_EQ(GetOnPageText().value_or("closed"), field);
        EXPECT_FALSE(UpdateHyphensAndWordExtensions(true, true, 0, true));
    }
}

TEST_F(Lyrics, WordsPassWhatHasNoSyllableOfItsOwn) {
    // A rest, a tied note, a measure that only another layer sings, a grace note, a second voice, and a tie
    // that comes from before the repeat.
    const auto open_song = [this] {
        open("\n  layer 2: | 1a4", "4c5 4r 4d5~ 4~d5 | | g8e5 2e5 {4c5 4c5} 2f5~ | 1~f5 | 2~f5 2g5",
             "| 1. :| 2.");
    };
    const std::string expected = "a . b- . . . . . c d . . e";  // the second voice is drawn first
    open_song();
    click(1), keys("A Space B - C Space D Space E");
    click(2);
    EXPECT_EQ(sung(), expected);

    open_song();
    click(1), paste(" a b-c\r\n\r\n  d e");
    EXPECT_EQ(sung(), expected);

    open_song();
    put_text(kVerseText, 1, "a b-c d e"), LySyll = 1;
    SetLyricMode(kAssignByClicks);
    click(1, kOption);
    EXPECT_EQ(sung(), expected);
}

TEST_F(Lyrics, PastedWordsAreOneStepAndThoseLeftOverAreCounted) {
    const struct {
        size_t note;
        std::string pasted, sung, field, left_over;
    } cases[] = {
        {1, "x", "x . b c d", "x", ""},
        {1, "x\u2010y\u2011z", "x- . y- z d", "z", ""},
        {2, " x - y\n", "a . x- y d", "d", ""},
        {1, "1. « x » – y & !", "1.\u00A0«\u00A0x\u00A0»\u00A0– . y &\u00A0! d", "&\u00A0!", ""},
        {4, "x--y z w", "a . b x- . y z", "z", "Words left over: 1"},
        {5, "x y z-z z-z z", "a . b c x y z-", "z", "Words left over: 3"},
    };
    for (const auto& [note, pasted, expected, field, left_over] : cases) {
        SCOPED_TRACE(pasted);
        open("\n  verse 1: a b c d", "4c5 4r 4e5 4f5 | 4g5 4e5 4d5 4r");
        const std::string before = support::all_records();
        const AlertRecorder told;
        click(note), paste(pasted);
        EXPECT_EQ(GetOnPageText(), field);
        EXPECT_EQ(told.alerts.empty() ? "" : told.alerts[0].text, left_over);
        CloseOnPageEdit();
        EXPECT_EQ(sung(), expected);
        EXPECT_FALSE(UpdateHyphensAndWordExtensions(true, true, 0, true));
        undo();
        EXPECT_EQ(support::all_records(), before);
    }
}

TEST_F(Lyrics, ASyllableIsOneStepAlsoAcrossASave) {
    open("\n  verse 1: a b c _ d");
    const std::string before = support::all_records();
    click(1);
    keys("Return Return Return X");
    EXPECT_EQ(support::all_records(), before);
    CurrentTool().DoSaveFilePrepare();
    EXPECT_EQ(verse(), "a b c x d");
    keys("Y Space");
    EXPECT_EQ(verse(), "a b c xy d");
    undo();
    EXPECT_EQ(support::all_records(), before);

    program.choose(command("redo"));
    click(1);
    keys("O");
    undo();
    EXPECT_EQ(verse(), "a b c xy d");
}

TEST_F(Lyrics, UndoAndRedoLeaveTheTypingOpenWhereTheWordWas) {
    const struct {
        const char *keys, *sung, *field;
        size_t note;
    } kSteps[] = {
        {"A Space B Space C", "a b", "c", 3},
        {"Ctrl+Z", "a b", "", 3},
        {"Ctrl+Z", "a", "", 2},
        {"Ctrl+Z", "", "", 1},
        {"Ctrl+Shift+Z", "a", "a", 1},
        {"End Right Z Ctrl+Z", "a", "", 2},
        {"Ctrl+Z X Space", "x", "", 2},
    };
    click(1);
    for (const auto& [typed, expected, field, note] : kSteps) {
        keys(typed), settle();
        EXPECT_EQ(sung(), expected) << typed;
        EXPECT_EQ(GetOnPageText(), field) << typed;
        EXPECT_EQ(LySyll, int(note)) << typed;
    }
}

TEST_F(Lyrics, UndoShowsWhereAWordWasAnotherOne) {
    std::string measures, notes = "1c5";
    for (int i = 0; i < 80; ++i) measures += " |", notes += " | 2c5 2d5";
    open("\n  verse 1: a", notes, measures);
    click(1), keys("Home B Esc");
    SetCurrentTool(TTID_Selection);
    MoveToMeasure(1, 80);
    EXPECT_FALSE(IsImtInSight(find_imt(1, 1, nullptr)));
    undo(), settle();
    EXPECT_TRUE(IsImtInSight(find_imt(1, 1, nullptr)));
    // Another edit is shown although the typing was open elsewhere.
    support::shorten_a_note(60, kUndoTranspose);
    SetCurrentTool(TTID_Lyric), click(1);
    undo(), settle();
    EXPECT_TRUE(IsImtInSight(find_imt(1, 60, nullptr)));
}

TEST_F(Lyrics, AWordGoesWithANoteThatBecomesARest) {
    for (const auto& [typed, expected] : {std::pair("0", ". . b c d"), {"R", ". b c d"}}) {
        open("\n  verse 1: a b c d");
        SetCurrentTool(TTID_SimpleEntry);
        if (typed == std::string("R")) click(1, kOption);
        keys(typed);
        EXPECT_EQ(sung(), expected);
        undo();
        EXPECT_EQ(sung(), "a b c d") << typed;
    }
    click(1, kOption), keys("R R");
    EXPECT_EQ(sung(), "a b c d") << "the note came back";
}

// Half a head beside it, also in a layer that isn't chosen, and below the staff in the one that has words.
TEST_F(Lyrics, AClickFindsTheNoteThatIsMeant) {
    open("\n  layer 2: 4d4 4c4 4d4 4e4\n  verse 1: a");
    SetCurrentLayer(1);
    const struct {
        int note, layer;
        double right, down;
        const char* field;
    } kClicks[] = {
        {0, 0, 0, 0, "a"},  {0, 0, -6, 0, "a"}, {0, 0, 14, 0, "closed"},  {0, 1, 0, 0, ""},
        {0, 1, 0, 60, "a"}, {1, 0, 0, 0, ""},   {1, 0, -14, 0, "closed"},
    };
    for (const auto& [note, layer, right, down, field] : kClicks) {
        std::vector<ENTREPORT> voice = drawn();
        std::erase_if(voice, [=](const ENTREPORT& entry) { return entry.layer != layer; });
        const Point head = middle(voice.at(size_t(note)).bounds);
        click({head.x + right, head.y + down});
        EXPECT_EQ(GetOnPageText().value_or("closed"), field) << note << layer << right;
        EXPECT_EQ(GetMessage() == HardGetString(kNoNoteForWords), field == std::string("closed"));
    }
    SetCurrentLayer(0);
}

TEST_F(Lyrics, AClickAmongTheVersesFindsTheNoteAboveThem) {
    open("\n  verse 1: a\nbass: 1c3 | 1c3\n  verse 1: b");
    const Point upper = middle(drawn().at(0).bounds), lower = middle(drawn().at(8).bounds);
    for (const auto& [down, word] : {std::pair(0.6, "a"), {0.95, "b"}}) {
        click({upper.x, upper.y + down * (lower.y - upper.y)});
        EXPECT_EQ(GetOnPageText(), word);
    }
}

TEST_F(Lyrics, ReturnOpensTheFirstNoteInSight) {
    open("\n  verse 1: a b");
    keys("Return Right Space");
    EXPECT_EQ(GetOnPageText(), "b");
}

TEST_F(Lyrics, VersesMoveWhatStandsBelowThem) {
    open("\nbass: 1c3 | 1c3");
    const auto distance = [this](size_t upper, size_t lower) {
        const std::vector<ENTREPORT> notes = drawn();
        return (notes.at(upper).staffY - notes.at(lower).staffY).value;
    };
    const int32_t before = distance(0, 8);
    const std::string records = support::all_records();
    click(1), keys("A Down B Esc");
    EXPECT_EQ(distance(0, 8), before);
    click(1), keys("Down C Down D Esc");
    EXPECT_GE(distance(0, 8), before - LyricLineStep(kVerseTag).value);
    for (int i = 0; i < 4; ++i) undo();
    EXPECT_EQ(support::all_records(), records);
}

TEST_F(Lyrics, AStaffWithoutWordsBeginsWithTheFirstVerse) {
    open("\n  verse 1: a\n  verse 2: b\nbass: 1c3 | 1c3");
    for (const auto& [note, verse] : {std::pair(1, 2), {2, 2}, {9, 1}}) {
        LyNumb = 2;
        click(size_t(note));
        EXPECT_EQ(LyNumb, verse) << note;
    }
}

TEST_F(Lyrics, DownLeadsAsFarAsTheFirstFreeVerseWhichGetsABaseline) {
    click(1);
    for (int number = 1; number <= 11; ++number) keys("A Down");
    keys("Down Down");
    EXPECT_EQ(LyNumb, 12);
    const auto line = [](int16_t number) { return FetchLyricBaselineDisp(0, 0, 0, kVerseTag, number); };
    EXPECT_EQ(line(11) - line(10), LyricLineStep(kVerseTag));
    const Lyric_Object clicked = drawn()[0].attached.list<Lyric_Object>()[1];
    click(middle(clicked.bounds));
    EXPECT_EQ(CurrentLyric(), (LyricName{clicked.tag, clicked.lyric}));
    Document::OpenDocument({}, kNewFromDefaults);
    EXPECT_EQ(LyNumb, 1);
}

TEST_F(Lyrics, NewVersesBeginBelowTheNotesOfASecondVoice) {
    open("\n  layer 2: 4d4 4c4 8c4 8b3 4e4 | 1c4");
    click(1), keys("A Esc");
    click(1), keys("Down B Esc");
    OFIX lowest = INT32_MAX;
    for (const ENTREPORT& note : drawn())
        if (note.layer == 1) lowest = std::min(lowest, note.stem.bottom);
    const ENTREPORT first = drawn()[0];
    const auto& verses = first.attached.list<Lyric_Object>();
    EXPECT_LT(verses[0].bounds.top, lowest);
    EXPECT_LT(verses[1].bounds.top, verses[0].bounds.top);
}

TEST_F(Lyrics, WhatNoFontHoldsIsRefusedWholeAndAHardSpaceHoldsNoWord) {
    const AlertRecorder told;
    click(1);
    type("a");
    robot::type(U"ș😀");
    paste("b c ș");
    EXPECT_EQ(told.alerts.size(), 3u);
    EXPECT_EQ(GetOnPageText(), "a");

    type("_\u00A0 ");
    EXPECT_EQ(sung(), "a_ \u00A0");
    EXPECT_EQ(under(1).wordExt, 1);
    EXPECT_EQ(under(2).wordExt, 0);
}

TEST_F(Lyrics, ATypedVerseNumberStaysWithItsWord) {
    click(1);
    type("2. a 3");
    keys(". Space Space B Space");
    EXPECT_EQ(sung(), "2.\u00A0a 3.\u00A0 b");
}

TEST_F(Lyrics, AVisitedSyllableKeepsItsFormatting) {
    open("\n  verse 1: a b");
    const std::string text = "a^size(20)h " + std::string(300, 'b');
    put_text(kVerseText, 1, text);
    click(1);
    keys("Space Return");
    EXPECT_EQ(get_text(kVerseText, 1), text);
    click(1);
    keys("O Esc");
    EXPECT_EQ(LockSyllable(kVerseText, 1, 2)->style.font.size, 20);
}

TEST_F(Lyrics, AnyTypingReadsLikeAPlainListOfSyllables) {
    const std::vector<std::string> words{"Dvořák", "Ψαλμός", "Чай", "タダ表", "a^b", "Hände", "é", "", ""};
    std::mt19937 random(20);
    std::vector<std::vector<std::string>> history{std::vector<std::string>(8, ".")};
    for (int step = 0; step < 90; ++step) {
        std::vector<std::string> now = history.back();
        if (random() % 5 == 0 && history.size() > 1) {
            undo();
            history.pop_back();
        } else {
            const size_t note = random() % now.size();
            const std::string &text = words[random() % words.size()], ending(1, " -_"[random() % 3]);
            now[note] = text.empty() ? "." : ending == " " ? text : text + ending;
            click(note + 1);
            if (GetOnPageText() != "") keys("Del");
            random() % 2 ? type(text + ending) : paste(text + ending);
            if (now != history.back()) history.push_back(now);
        }
        std::string notes, text;
        for (const std::string& one : history.back()) {
            notes += one + " ";
            if (one != ".") text += (text.empty() ? "" : " ") + one;
        }
        ASSERT_EQ(sung(), notes.substr(0, notes.find_last_not_of(". ") + 1)) << step;
        ASSERT_EQ(verse(), text) << step;
    }
}

TEST_F(Lyrics, AWordThatIsHeldNoLongerGetsItsRoom) {
    click(3);
    type("thoughts strength and ");
    EXPECT_EQ(ApplyAutomaticSpacing(1, 2, 0), 0);
}

TEST_F(Lyrics, AnotherDocumentInFrontStoresTheSyllable) {
    click(1);
    type("a");
    Document::OpenDocument({}, kNewFromDefaults);
    EXPECT_EQ(GetOnPageText(), std::nullopt);
    EXPECT_EQ(verse(), "");
    const StCurrentDocument first(document.front_window().GetDocumentID());
    EXPECT_EQ(verse(), "a");
}

TEST_F(Lyrics, WithoutNumbersForItsLinesASyllableIsStoredAndThePersonTold) {
    {
        const StUndoOff off;
        for (int number = 1; number <= UINT16_MAX; ++number) SMARTSHAPE().Save(uint16_t(number));
    }
    const AlertRecorder told;
    click(1);
    type("a ");
    EXPECT_EQ(sung(), "a");
    EXPECT_EQ(told.alerts.size(), 1u);
}

TEST_F(Lyrics, TheArrowDragsTheBaselineInOneStep) {
    open("\n  verse 1: a b");
    const Point before = syllable(1);
    drag({8, double(LyricBaseLine.HardBaseLinePos())}, 0, 30);
    EXPECT_NEAR(syllable(1).y, before.y + 30, 1);
    undo();
    EXPECT_EQ(syllable(1).y, before.y);
}

// ---- adjusting

TEST_F(Lyrics, HandlesDragNudgeClearAndDelete) {
    open("\n  verse 1: a b\n  verse 2: c d");
    put_text(kChorusText, 1, "e");
    AssignSyllable(entry(1), {kChorusTag, 1}, LyricData{.syllable = 1, .vertOffset = -150});
    NewUpdateMusicView(kUpdateNow);
    SetLyricMode(kAdjustSyllables);
    click(1);
    ASSERT_EQ(SelectTable().all().size(), 3u);
    const Point from = handle(2);
    drag(from, 20, 10);
    keys("Right");
    EXPECT_NEAR(handle(2).x, from.x + 21, 1);
    EXPECT_NEAR(handle(2).y, from.y + 10, 1);
    program.picture("lyric-handles");
    keys("Shift+Backspace");
    EXPECT_EQ(handle(2), from);

    click(handle(0), kShift);
    keys("Del");
    EXPECT_EQ(sung({kChorusTag, 1}) + "|" + sung() + "|" + sung({kVerseTag, 2}), "|a b|. d");
    SetCurrentTool(TTID_Selection);
    EXPECT_EQ(LyMode, kTypeIntoScore);
}

TEST_F(Lyrics, TheSelectionToolMovesDeletesAndOpensSyllables) {
    const StWholeEdition whole;
    open("\n  verse 1: a b");
    SetCurrentTool(TTID_Selection);
    const Point from = syllable(1);
    click(from);
    drag(from, 0, 20);
    keys("Down");
    EXPECT_NEAR(syllable(1).y, from.y + 21, 1);
    keys("Del");
    EXPECT_EQ(sung(), ". b");
    click(syllable(2));
    keys("Return");
    EXPECT_EQ(GetOnPageText(), "b");
}

TEST_F(Lyrics, PlainExtensionsArePulledOutByTheirHandles) {
    open("\n  verse 1: a _ _ b");
    UseSmartWordExtensions = false;
    UpdateHyphensAndWordExtensions(true, true, 0, true);
    NewUpdateMusicView(kUpdateNow);
    SetLyricMode(kEditWordExtensions);
    click(1);
    const Point from = handle(0);
    drag(from, 60, 5);
    keys("Left");
    EXPECT_NEAR(handle(0).x, from.x + 59, 1.5);
    keys("Del");
    EXPECT_EQ(under(1).wordExt, 0);
}

TEST_F(Lyrics, ASmartExtensionIsMovedDeletedAndRestoredInItsOwnLyric) {
    const StWholeEdition whole;
    const LyricName second{kVerseTag, 2};
    click(1);
    type("a_  b ");
    click(1), keys("Down");
    type("c_  d e ");
    LyNumb = 1;
    SetCurrentTool(TTID_Selection);
    const Point word = middle(drawn()[0].attached.list<Lyric_Object>()[1].bounds);
    const auto line = [] { return SMARTSHAPE(GetLoggedShapeNum()); };
    const auto end = [&] { return settle(), ToViewPoint(SelectTable().selected().front().GetDevicePoint()); };
    click({word.x + 15, word.y + 3});
    keys("Return");
    ASSERT_EQ(std::pair(LyMode, int(line().startLyric)), std::pair(kEditWordExtensions, 2));

    const Point from = end();
    drag(from, 12, 0);
    EXPECT_NEAR(end().x, from.x + 12, 1);
    keys("Shift+Backspace");
    EXPECT_EQ(end(), from);

    keys("Del");
    EXPECT_EQ(sung() + "|" + sung(second), "a_ . . b|c . . d e");
    EXPECT_EQ(std::pair(+under(1).wordExt, +under(1, second).wordExt), std::pair(1, 0));
    EXPECT_FALSE(UpdateHyphensAndWordExtensions(true, true, 0, true));
    const Point deleted = end();
    EXPECT_LT(deleted.x, from.x - 20);
    drag(deleted, 30, 0);
    EXPECT_NEAR(end().x, deleted.x + 30, 5);
    EXPECT_EQ(under(1, second).wordExt, 1);
    program.picture("word-extension-handles");
    undo();
    click(deleted), keys("Right");
    EXPECT_GT(end().x, deleted.x);
    keys("Del Shift+Backspace");
    EXPECT_EQ(under(1, second).wordExt, 1);
}

TEST_F(Lyrics, TheOptionsPageTakesWhatItsDialogEndsWith) {
    open("\n  verse 1: a _ _ b");
    const AddedResources resources(support::pack_resources("tests/tools/resources"));
    KCLyricOptionsPage page;
    KCTmxPropertySheet sheet(20031);
    sheet.AddPage(&page);
    const DialogScripts scripts({[&](EDLG options) {
                                     picture(options, "lyric-options");
                                     press(options, page.at(30));
                                     EXPECT_FALSE(page.IsModified());
                                     press(options, page.at(30));
                                     EXPECT_TRUE(page.IsModified());
                                     press(options, page.at(25)), press(options, 1);
                                 },
                                 [](EDLG lines) { press(lines, 1); },
                                 [](EDLG lines) {
                                     press(lines, 23), press(lines, 5);
                                     EXPECT_FALSE(IsDlgItemEnabled(lines, 20));
                                     picture(lines, "word-extensions");
                                     SetDlgItemText(lines, 8, "50e"), press(lines, 1);
                                 }});
    const LyricOptionsGlobalData before = LyricOptionsGlobalData::OfDocument();
    sheet.DoModal();
    EXPECT_EQ(std::tuple(SmartHyphenStart, WordExtOffsetToNotehead, WordExtConnectStyles[6].offset.x,
                         under(1).wordExt),
              std::tuple(2, false, 54, 0));
    undo();
    EXPECT_EQ(LyricOptionsGlobalData::OfDocument(), before);
}

// ---- other modes

TEST_F(Lyrics, ClicksAssignAWrittenText) {
    open("", "4c5 4d5~ 4~d5 4r | g8f5 4g5 4e5 2d5");
    SetLyricMode(kAssignByClicks);
    EXPECT_EQ(LyMode, kTypeIntoScore);
    put_text(kVerseText, 1, "Hal-le-lu-jah a-men");
    SetLyricMode(kAssignByClicks);
    click(1), click(1);
    EXPECT_EQ(sung(), "le-");
    picture(GetClickAssignDialog(), "click-assignment");
    SendDlgMessage(GetClickAssignDialog(), WM_HSCROLL, kLineUp, pack_words(0, 3));
    click(2, kOption);
    EXPECT_EQ(sung(), "le- le- . . . lu- jah a-");
    undo();
    EXPECT_EQ(sung(), "le-");
    GetClickAssignDialog().window()->hide();
    settle();
    EXPECT_EQ(LyMode, kTypeIntoScore);
}

TEST_F(Lyrics, OverlappingSyllablesWidenTheirMeasure) {
    const SyllableRoom pair[] = {{0, 12, 0, 5, 0, 0}, {7, 20, 0, 5, 0, 10}};
    EXPECT_EQ(LYClick_PoorCollisionAvoid(pair, 200, 0), 300);
    EXPECT_EQ(LYClick_PoorCollisionAvoid(pair, 30000, 0), INT16_MAX);

    const StValue by_hand(AutoMusicSpacing, false);
    put_text(kVerseText, 1, "Donaudampfschifffahrt Kapitänsmützenhalter");
    SetLyricMode(kAssignByClicks);
    press(GetClickAssignDialog(), 1);
    const int16_t before = MSPEC(1).width;
    click(1);
    EXPECT_EQ(MSPEC(1).width, before);
    click(2);
    EXPECT_GT(MSPEC(1).width, before);
}

TEST_F(Lyrics, AClickShiftsSyllables) {
    const struct {
        LyricShiftMode mode;
        int16_t direction;
        size_t note;
        std::string sung;
    } cases[] = {{kShiftToFreeNote, 1, 1, ". a . b c d"},
                 {kShiftToTheEnd, 1, 2, "a . . b c . d"},
                 {kShiftToTheEnd, 2, 5, "a b . c d"},
                 {kShiftTextUnderNotes, 2, 2, "a c . d . d"}};
    for (const auto& [mode, direction, note, expected] : cases) {
        open("\n  verse 1: a b c _ d", "4c5 4d5~ 4~d5 4f5 | 4g5 4e5 4d5 4c5");
        const DialogScripts scripts({[&](EDLG options) {
            press(options, mode), SetDlgControlValue(options, 6, direction);
            picture(options, "shift-lyrics"), press(options, 1);
        }});
        LyricShiftDialog();
        SetLyricMode(kShiftLyrics);
        click(note);
        EXPECT_EQ(sung(), expected);
    }
}

TEST_F(Lyrics, CloningReplacesAndReadsBeforeItWrites) {
    open("\n  verse 1: a b _ _ c d\ntreble: 2c5 2d5 | 4c5 4c5 2c5");
    SetLyricMode(kCloneLyrics);
    SelectRegion(MakeRegion(kScoreStaves, 1, 1, 0, 1, 2, kMeasureEnd));
    click(9, kOption);
    EXPECT_EQ(sung(), "a b . . c d . . a . c d");
    SetLyricMode(kTypeIntoScore);
    click(5), keys("-");  // both staves sing it
    EXPECT_FALSE(UpdateHyphensAndWordExtensions(true, true, 0, true));
    undo();
    CloneLyrics(MakeRegion(kScoreStaves, 1, 1, 0, 2, 2, kMeasureEnd), {kScoreStaves, 1, 2, 0}, {});
    EXPECT_EQ(sung(), "a b . . a b . . a . a d");
}

TEST_F(Lyrics, TheBaselineDialogStoresAsItGoesOn) {
    open("\ntreble: 1c5 | 1c5");
    const OVPU before = FetchLyricBaselineDisp(0, 1, 1, kVerseTag, 2);
    const DialogScripts scripts({[](EDLG lines) {
        SetDlgItemText(lines, 15, "-10e"), SetDlgItemText(lines, 16, "-5e");
        press(lines, 24);
        SetDlgItemText(lines, 15, "-20e");
        press(lines, 25), press(lines, 25), press(lines, 25);
        picture(lines, "lyric-baselines");
        EXPECT_EQ(GetDlgItemText(lines, 21), "System 1");
        press(lines, 23);
        SetDlgItemText(lines, 15, "7e"), press(lines, 2);
    }});
    EXPECT_TRUE(LyricBaselineDialog({kVerseTag, 2}, 1, 1));
    EXPECT_EQ(FetchLyricBaselineDisp(0, 1, 1, kVerseTag, 2), before - 25);
    EXPECT_EQ(FetchLyricBaselineDisp(0, 1, 2, kVerseTag, 2), before);
}

}  // namespace
