// The Text tool with its editor and its menu, and the styled field of dialogs.
#include <gmock/gmock.h>

#include <random>

#include "app/dialogs/answers.h"
#include "app/dialogs/dialog_class.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/auto_backup.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/music_view.h"
#include "app/tools/edition.h"
#include "app/tools/selection_table.h"
#include "app/tools/text/open_text.h"
#include "app/tools/text/text_handles.h"
#include "app/tools/text/text_menu.h"
#include "app/tools/text/text_scroller.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/layout/update.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/score/measures/measure.h"
#include "engine/score/staves/staff.h"
#include "engine/store/caret_commands.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/store/undo/undo_info.h"
#include "engine/text/file_info.h"
#include "engine/text/font_menu.h"
#include "engine/text/stored_texts.h"
#include "engine/text/text_marks.h"
#include "engine/utility/texts/unicode.h"
#include "platform/clipboard.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/event_loop.h"
#include "platform/files/resources.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "support/program.h"
#include "support/records.h"
#include "support/score_text.h"
#include "support/support.h"

using namespace platform;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class Texts : public testing::Test {
protected:
    Texts() {
        SetupTamsorFonts();
        PackGlobalsUnlogged();
        NewUpdateMusicView(0);
        SetCurrentTool(TTID_Text);
        settle();
    }

    void settle() {
        run_waiting();
        view.page_cache();
        view.SyncMusicOrigin();
    }
    // So many dots from the start of the first measure.
    Point at(double right, double down) {
        settle();
        IMTRACKER cell;
        FindMeasIMT(1, &cell);
        const Point start = ToViewPoint(cell.CellToDevice({cell.x, cell.topLine}));
        return {start.x + right, start.y + down};
    }
    void open_at(Point place, uint16_t modifiers = 0) { robot::click(view, place, modifiers, 2), settle(); }
    void type(std::u32string_view text) { robot::type(text), settle(); }
    void write(Point place, std::u32string_view text, uint16_t modifiers = 0) {
        open_at(place, modifiers);
        type(text);
        program.press(kEscapeKey);
    }
    Point handle(size_t index = 0) {
        return settle(), ToViewPoint(SelectTable().all().at(index).GetDevicePoint());
    }

    std::vector<std::string> stored() {
        settle();
        std::vector<std::string> texts;
        for (const SELECTIONS& record : SelectTable().active())
            texts.push_back(GetAsciiText(kBlockText, NEWTEXTBLOCK(TextAssignment(record).block()).rawText));
        return texts;
    }
    // With | for the caret, or the selection in brackets.
    static std::string edited() {
        std::string text = "closed";
        WithOpenText([&](EDIT_TEXT_BLOCK_SESSION& editor) {
            const int32_t from = editor.selection().start(), to = editor.selection().end();
            text = editor.GetUnicode(0, from) + (from == to ? "|" : "[" + editor.GetUnicode(from, to) + "]") +
                   editor.GetUnicode(to, editor.length());
            return true;
        });
        return text;
    }
    static EHRECT halo() {
        EHRECT found;
        WithOpenText(
            [&](EDIT_TEXT_BLOCK_SESSION& editor) { return found = GetHaloRect(editor, true), true; });
        return found;
    }
    static std::string last_step() {
        DOCUNDOINFO step;
        step.GetCurrentUndoInfo(false);
        return step.GetString();
    }
    void undo() { program.choose(command("undo")); }
    void redo() { program.choose(command("redo")); }

    support::Program program;
    Document& document = *Document::OpenDocument({}, kNewFromDefaults);
    MusicView& view = document.front_window().GetMusicView();
    support::Score score{"4/4 | | |\ntreble: 4c5 4d5 2e5 | 2g5 2e5 | 1d5 | 1c5",
                         document.front_window().GetDocumentID()};
};

TEST_F(Texts, ADoubleClickOnWordsOpensThem) {
    write(at(100, -60), U"Adagio");
    open_at({handle().x + 20, handle().y + 8});
    EXPECT_EQ(edited(), "|Adagio");
}

// The page shows them by inserts.
TEST_F(Texts, TitlesAreCorrectedLetterByLetter) {
    write(at(100, -60), U"x");
    const NEWTEXTBLOCK block(TextAssignment(SelectTable().all()[0]).block());
    SaveFileInfoString("Чай und Tee", kCaretTitle);
    put_text(kBlockText, block.rawText, "^size(20)^title()");
    const std::string before = support::all_records();
    document.SetModified(false);
    open_at(handle());
    EXPECT_EQ(edited(), "|Чай und Tee");
    program.press(kEscapeKey);
    EXPECT_EQ(support::all_records(), before);
    EXPECT_FALSE(document.IsModified());

    open_at(handle());
    program.type("Right Del O Esc");
    EXPECT_EQ(GetFileInfoString(kCaretTitle), "Чoй und Tee");
    EXPECT_EQ(get_text(kBlockText, block.rawText), "^size(20)^title()");
    EXPECT_THAT(stored(), ElementsAre("Чoй und Tee"));
    undo();
    EXPECT_EQ(support::all_records(), before);

    // With an italic word it is no longer what the insert can say.
    open_at(handle());
    program.type("Ctrl+Shift+Right Ctrl+Shift+I Esc");
    EXPECT_EQ(GetFileInfoString(kCaretTitle), "Чай und Tee");
    EXPECT_THAT(stored(), ElementsAre("Чай und Tee"));
    undo();
    EXPECT_EQ(support::all_records(), before);
}

TEST_F(Texts, ANewBlockIsOneStepAndAnEmptyOneNone) {
    const std::string before = support::all_records();
    for (const uint16_t modifiers : {kNoModifiers, kShift}) {
        document.SetModified(false);
        write(at(100, -40), U"", modifiers);
        open_at(at(100, -40), modifiers);
        type(U"gone");
        undo(), undo();
        EXPECT_EQ(edited(), "closed");
        EXPECT_EQ(support::all_records(), before);
        EXPECT_FALSE(document.IsModified());

        open_at(at(100, -40), modifiers);
        program.choose(command("TS24"));
        type(U"Чай");
        program.press(kEscapeKey);
        EXPECT_THAT(stored(), ElementsAre("Чай"));
        EXPECT_EQ(TextAssignment(SelectTable().all()[0]).is_on_page(), !modifiers);
        EXPECT_EQ(handle(), at(100, -40));
        const std::string written = support::all_records();
        write(handle(), U"");
        EXPECT_EQ(last_step(), "Create Text");
        undo();
        EXPECT_EQ(support::all_records(), before);
        redo();
        EXPECT_EQ(support::all_records(), written);

        open_at(handle());
        program.type("Ctrl+A Del Esc");
        EXPECT_THAT(stored(), IsEmpty());
        undo(), undo();
        EXPECT_EQ(support::all_records(), before);
    }
}

TEST_F(Texts, KeysAndClicksMoveSelectAndDelete) {
    open_at(at(0, -60));
    type(U"one two\rthree ");
    const struct {
        const char *keys, *expected;
    } kSteps[] = {
        {"Ctrl+Home", "|one two\rthree "},
        {"Ctrl+Right", "one |two\rthree "},
        {"End", "one two|\rthree "},
        {"Down", "one two\rthree |"},
        {"Alt+Left Ctrl+Left", "one |two\rthree "},
        {"Shift+Right Shift+Right", "one [tw]o\rthree "},
        {"Left", "one tw|o\rthree "},
        {"Shift+Backspace Del", "one t|\rthree "},
        {"Shift+Home Ctrl+X Ctrl+End Ctrl+V", "\rthree one t|"},
        {"Ctrl+C Ctrl+V Ctrl+J", "\rthree one tone t|"},
        {"Ctrl+Z Ctrl+Z Ctrl+Z", "[one t]\rthree "},
        {"Ctrl+Z Ctrl+Z", "|"},
        {"Ctrl+Shift+Z", "one t|o\rthree "},
    };
    for (const auto& [keys, expected] : kSteps) {
        program.type(keys);
        EXPECT_EQ(edited(), expected) << keys;
    }

    const Point first{double(halo().left) + 12, double(halo().top) + 8};
    robot::click(view, first, 0, 2), settle();
    EXPECT_EQ(edited(), "[one ]to\rthree ");
    robot::drag(view, {first.x - 6, first.y}, {first.x + 300, first.y + 300}), settle();
    EXPECT_EQ(edited(), "[one to\rthree ]");
    program.picture("text-selected");
}

TEST_F(Texts, ForeignLettersAreKeptOrRefused) {
    const AlertRecorder told;
    const std::string words = "Dvořák Ψαλμός Чай タダ表 a^b Hände";
    open_at(at(0, -60));
    robot::compose("た"), settle();
    program.picture("text-composed");
    robot::commit(words), settle();
    for (const std::string refused : {"ș", "a😀"}) {
        robot::commit(refused);
        clear_clipboard(), put_on_clipboard(platform::kPlainText, refused);
        program.choose(command("past"));
    }
    type(U"ț");
    EXPECT_EQ(told.alerts.size(), 5u);
    EXPECT_EQ(edited(), words + "|");

    const DOC_FONT_MENU fonts;
    const auto sans = std::ranges::find(fonts.items(), "Liberation Sans", &DOC_FONT_INFO::name);
    program.type("Ctrl+A");
    program.choose(-(DOC_FONT_MENU::kMenu * 65536 + int(sans - fonts.items().begin()) + 1));
    program.type("Ctrl+C Esc");
    EXPECT_EQ(clipboard_data(platform::kPlainText), words);
    EXPECT_THAT(stored(), ElementsAre(words));
    EXPECT_TRUE(GetTargetStyle(nullptr).same[kStyleFont]);
    EXPECT_EQ(GetOrvenaFontName(GetTargetStyle(nullptr).style.font.id), "Liberation Sans");

    // Another document has other numbers for these fonts.
    MusicView& other = Document::OpenDocument({}, kNewFromDefaults)->front_window().GetMusicView();
    settle();
    robot::click(other, {300, 60}, 0, 2);
    program.type("Ctrl+V");
    EXPECT_EQ(edited(), words + "|");
}

TEST_F(Texts, RandomEditsGiveWhatAPlainTextWould) {
    std::mt19937 random(1);
    constexpr std::u16string_view kLetters = u"aäř^ ЧΨタダ_";
    std::vector<std::u16string> history{u""};
    open_at(at(0, -60));
    for (int step = 0; step < 150; ++step) {
        std::u16string text = history.back(), piece;
        const size_t from = random() % (text.size() + 1),
                     count = random() % (std::min<size_t>(text.size() - from, 3) + 1);
        for (size_t i = random() % 4; i > 0; --i) piece += kLetters[random() % kLetters.size()];
        const bool back = random() % 5 == 0 && history.size() > 1;
        WithOpenText([&](EDIT_TEXT_BLOCK_SESSION& editor) {
            editor.SetSelectionRange(int32_t(from), int32_t(from + count));
            clear_clipboard(), put_on_clipboard(platform::kPlainText, to_utf8(piece));
            if (back)
                editor.UndoEdit(editor.GetLastTransaction()), history.pop_back();
            else if (piece.empty() ? editor.DoCut() : editor.DoPaste())
                history.push_back(text.replace(from, count, piece));
            if (step % 16 == 0) SaveEditText();
            EXPECT_EQ(editor.GetUnicode(0, editor.length()), to_utf8(history.back())) << step;
            return true;
        });
    }
    program.press(kEscapeKey);
    EXPECT_THAT(stored(), ElementsAre(to_utf8(history.back())));
}

TEST_F(Texts, ABackupHoldsTheOpenTextAndLeavesItOpen) {
    write(at(0, -60), U"Air");
    open_at(handle());
    type(U"An ");
    SetupAutoBackup(600, true);
    run_until([&] { return stored()[0] != "Air"; });
    ClearAutoBackup(true);
    EXPECT_THAT(stored(), ElementsAre("An Air"));
    EXPECT_EQ(edited(), "An |Air");
    undo();
    EXPECT_EQ(edited(), "|Air");
    redo();
    type(U"Old ");
    SetCurrentTool(TTID_Measure);
    EXPECT_EQ(last_step(), "Edit Text");
    undo();
    SetCurrentTool(TTID_Text);
    EXPECT_THAT(stored(), ElementsAre("Air"));
}

TEST_F(Texts, StayUnderThePointerAtAnyZoom) {
    for (const TMXVIEW kind : {kPageView, kScrollingView})
        for (const int percent : {100, 800}) {
            view.SetTmxView(kind);
            view.Scale(percent);
            for (const uint16_t modifiers : {kNoModifiers, kShift}) {
                const Point made = at(30, -30);
                write(made, U"Lento", modifiers);
                const std::string written = support::all_records();
                robot::drag(view, handle(), {made.x - 81, made.y + 17});
                EXPECT_NEAR(handle().x, made.x - 81, 3) << kind << percent << modifiers;
                EXPECT_NEAR(handle().y, made.y + 17, 3) << kind << percent << modifiers;
                const Point dragged = handle();
                program.type("Right Right Right Up");
                EXPECT_GT(handle().x, dragged.x);
                EXPECT_LT(handle().y, dragged.y);
                program.type("Del");
                EXPECT_THAT(stored(), IsEmpty());
                for (int i = 0; i < 6; ++i) undo();
                EXPECT_EQ(support::all_records(), written);
                undo();
            }
        }
}

TEST_F(Texts, AreDraggedByTheirWordsAndBelongToTheMeasureWhereTheyStand) {
    write(at(20, -60), U"Lento", kShift), write(at(20, -110), U"dolce", kShift);
    const std::string before = support::all_records();
    Point from = handle();
    for (const double right : {200, -200}) {
        const Point words{from.x + 20, from.y + 8};
        robot::drag(view, words, {words.x + right, words.y}), settle();
        ASSERT_EQ(SelectTable().CountSelectHandles(0, true), 1);
        const SELECTIONS& dragged = *SelectTable().selected().begin();
        EXPECT_EQ(dragged.cmper2, right > 0 ? 2 : 1);
        EXPECT_NEAR(ToViewPoint(dragged.GetDevicePoint()).x, from.x + right, 1);
        from.x += right;
    }
    undo(), undo();
    EXPECT_EQ(support::all_records(), before);
}

TEST_F(Texts, StandOverTheirStaff) {
    MSPEC second_line(3);
    second_line.flags2 |= kSystemBreak;
    second_line.SaveMSPEC();
    Force_UpdateLayout(true);
    NewUpdateMusicView(0);
    const auto between = [&](double part) {
        settle();
        IMTRACKER above, below;
        FindMeasIMT(1, &above), FindMeasIMT(3, &below);
        const Point from = ToViewPoint(above.CellToDevice({above.x, above.bottomLine})),
                    to = ToViewPoint(below.CellToDevice({below.x, below.topLine}));
        return Point{from.x + 40, from.y + part * (to.y - from.y)};
    };
    write(between(0.4), U"Lento", kShift);
    constexpr std::pair<double, int> kDrags[] = {{0.4, 3}, {0.15, 3}, {-1.2, 1}, {0.15, 1}, {0.8, 3}};
    for (const auto& [part, measure] : kDrags) {
        robot::drag(view, handle(), between(part)), settle();
        EXPECT_EQ(SelectTable().all().at(0).cmper2, measure) << part;
    }
}

TEST_F(Texts, BetweenTwoStavesBelongToTheNearerMusic) {
    const struct {
        const char* music;
        double part;
        bool lower;
        int16_t hidden = 0;  // the first staff
    } kCases[] = {{"4/4\ntreble: 1b4\ntreble: 1b4", 0.6, true},
                  {"4/4\ntreble: 1b4\ntreble: 1b4", 0.4, false},
                  {"4/4\ntreble:\ntreble: 1b4", 0.4, false},
                  {"4/4\ntreble: 1b4\ntreble: 1e6", 0.4, true},
                  {"4/4\ntreble: 1g3\ntreble: 1b4", 0.6, false},
                  {"4/4 |\ntreble: 1b4 | 1b4\nbreak 2", 0.3, false},
                  {"4/4 |\ntreble: 1b4 | 1e6\nbreak 2", 0.3, true},
                  {"4/4 |\nbass: 1g1 | 1d3\nbreak 2", 0.6, false},
                  {"4/4 |\ntreble: |\ntreble: 1b4 | 1b4\nbreak 2", 0.3, false, 1}};
    for (const auto& c : kCases) {
        const support::Score score(c.music, view.window().GetDocumentID());
        if (STAFFSPEC hidden; hidden.LoadStaffSpec(c.hidden)) {
            hidden.staffOptions |= kStaffIsHidden;
            hidden.SaveStaffSpec(c.hidden);
        }
        NewUpdateMusicView(0);
        settle();
        IMTRACKER upper, lower;
        const int16_t first = c.hidden + 1;
        find_imt(first, 1, &upper);
        if (find_imt(first + 1, 1, &lower) < 0) find_imt(first, 2, &lower);
        const Point from = ToViewPoint(upper.CellToDevice({upper.x, upper.bottomLine})),
                    to = ToViewPoint(lower.CellToDevice({lower.x, lower.topLine}));
        write({from.x + 50, from.y + c.part * (to.y - from.y)}, U"dolce", kShift);
        settle();
        const SELECTIONS words = SelectTable().all().at(0);
        const IMTRACKER& cell = c.lower ? lower : upper;
        EXPECT_EQ(std::pair(int(words.cmper1), int(words.cmper2)),
                  std::pair(int(cell.staff), int(cell.measure)))
            << c.music;
    }
}

TEST_F(Texts, AFrameIsResizedByItsEdges) {
    const Point corner = at(0, -60);
    write(corner, U"words that wrap");
    open_at(handle());
    const EHRECT before = halo();
    const Point edge{double(before.left) - 2, double(before.top + before.bottom) / 2};
    robot::drag(view, edge, {edge.x + 30, edge.y}), settle();
    EXPECT_NEAR(halo().left.value, before.left.value + 30, 1);
    EXPECT_NEAR(halo().right.value, before.right.value, 1);
    EXPECT_GT(halo().bottom, before.bottom);
    undo();
    EXPECT_EQ(halo(), before);
    redo();
    program.press(kEscapeKey);
    EXPECT_NEAR(handle().x, corner.x + 30, 1);
}

TEST_F(Texts, TheMenuFollowsTheSelectedBlocksOrTheDefaults) {
    program.choose(command("TStI"));
    write(at(0, -60), U"slanted");
    SelectTextHandle({});
    program.choose(command("TStP"));
    write(at(200, -60), U"upright");
    EXPECT_EQ(OrvenaFonts[kFontTextBlocks].effects, 0);
    program.type("Ctrl+A");
    for (const char* expected : {"enabled", "checked", "enabled"}) {
        EXPECT_EQ(program.state_of(command("TStI")), expected);
        program.choose(command("TStI"));
    }
    EXPECT_EQ(program.state_of(command("TIPg")), "dim");

    const DialogScripts size({[](EDLG dialog) {
        for (const char* typed : {"soon", "5000"}) SetDlgItemText(dialog, 3, typed), press(dialog, 1);
    }});
    for (const Command code : {command("TSOt"), command("TSIn")}) program.choose(code);
    EXPECT_EQ(GetTargetStyle(nullptr).style.font.size, 999);
    EXPECT_EQ(program.state_of(command("TSOt")), "checked");
    program.choose(command("TS12"));
    program.choose(command("TAlR"));
    EXPECT_EQ(handle(0).x, handle(1).x);
    program.type("Del");
    EXPECT_THAT(stored(), IsEmpty());

    open_at(at(0, -60));
    program.choose(command("TIPg"));
    program.choose(command("TAlH"));
    EXPECT_NEAR((halo().left + halo().right).value / 2., handle().x, 1);
    robot::click(view, {handle().x, handle().y + 4}, kControl);
    robot::choose_command(command("TISh")), settle();
    EXPECT_EQ(edited(), "1♯|");
}

TEST_F(Texts, TheSelectionToolOfTheWholeEditionMovesEditsAndDeletesThem) {
    const StWholeEdition whole;
    write(at(40, -60), U"Presto", kShift);
    const Point before = handle(), on{before.x + 10, before.y + 8};
    SetCurrentTool(TTID_Selection);
    robot::drag(view, on, {on.x + 20, on.y}), settle();
    robot::click(view, {on.x + 20, on.y}, kControl);
    robot::choose_command(command("xTeE")), settle();
    EXPECT_EQ(edited(), "|Presto");
    EXPECT_NEAR(handle().x, before.x + 20, 1);
    SetCurrentTool(TTID_Selection);
    robot::click(view, {on.x + 20, on.y});
    program.type("Del");
    SetCurrentTool(TTID_Text);
    EXPECT_THAT(stored(), IsEmpty());
}

using LoadField = std::function<void(EDIT_TEXT_SCROLLER&)>;

class FieldDialog : public KCTamsorDialog {
public:
    FieldDialog(bool editable, LoadField load)
        : KCTamsorDialog(20030), editable_(editable), load_(std::move(load)) {}
    bool OnInitDialog() override {
        field.IEDIT_TEXT_SCROLLER(dialog(),
                                  {.text = 3, .scroll_bar = 4, .font_description = 5, .editable = editable_});
        return load_(field), true;
    }
    void OnOK() override { number = field.SaveScrollerTextBlock(), KCTamsorDialog::OnOK(); }
    intptr_t Receive(unsigned message, intptr_t wParam, intptr_t lParam) override {
        return field.TakeDialogMessage(message, wParam, lParam)
                   ? 1
                   : KCTamsorDialog::Receive(message, wParam, lParam);
    }

    EDIT_TEXT_SCROLLER field;
    uint16_t number = 0;

private:
    bool editable_;
    LoadField load_;
};

void load_new_expression(EDIT_TEXT_SCROLLER& field) {
    field.LoadScrollerTextBlock("dolce", kExpressionText, kExpressionBlock);
}

TEST_F(Texts, AFieldOfADialogScrollsAndIsSavedAsOneStep) {
    const AddedResources resources(support::pack_resources("tests/tools/resources"));
    const std::string step_before = last_step();
    for (const auto& [editable, saves] : {std::pair(true, false), {false, true}, {true, true}}) {
        int32_t lowest = 0, top = -1;
        uint16_t number = 0;
        {
            FieldDialog dialog(editable, load_new_expression);
            const DialogScripts script({[&](EDLG shown) {
                robot::press_key(kEndKey, kCommand);
                robot::commit("\n1\n2\n3\n4\n5\n6\né");
                robot::type(U"x");
                robot::press_key(kLeftKey, kShift);
                robot::press_key('B', kCommand | kShift);
                robot::press_key('X', kCommand);
                robot::press_key('Z', kCommand);
                post([&, shown] {
                    lowest = dialog.field.scroll_position();
                    if (lowest) shown.form()->picture().save(support::picture_path("styled-field"));
                });
                for (int i = 0; i < 4; ++i) robot::press_key(kPageUpKey);
                post([&] { top = dialog.field.scroll_position(); });
                robot::press_key(saves ? kEnterKey : kEscapeKey);
            }});
            dialog.DoModal();
            number = dialog.number;
        }
        EXPECT_EQ(lowest > 0, editable);
        EXPECT_EQ(top, 0);
        EXPECT_EQ(GetAsciiText(kExpressionText, number), !saves     ? ""
                                                         : editable ? "dolce\r1\r2\r3\r4\r5\r6\réx"
                                                                    : "dolce");
        if (saves) undo();
        EXPECT_EQ(last_step(), step_before);
    }
}

// What was stored before keeps its number; a text that is only shown gets none.
TEST_F(Texts, AFieldTakesItsTextFromWhereverItIs) {
    const AddedResources resources(support::pack_resources("tests/tools/resources"));
    const uint16_t verse = CreateRawTextBlock("Lau- de", kVerseText);
    NEWTEXTBLOCK block;
    block.rawText = CreateRawTextBlock("Trio", kBlockText);
    const struct {
        LoadField load;
        uint16_t number;
        const char* text;
    } kCases[] = {
        {[=](auto& field) { field.LoadScrollerTextBlock(verse, kVerseText, kLyricBlock); }, verse,
         "xLau- de"},
        {[=](auto& field) { field.LoadScrollerTextBlock(block, kFreeTextBlock); }, block.rawText, "xTrio"},
        {[](auto& field) { field.SetupScrollerTextBlock("ä\nb"); }, 0, "xä\rb"},
    };
    for (const auto& [load, number, text] : kCases) {
        FieldDialog dialog(true, load);
        const DialogScripts script({[](EDLG) { robot::type(U"x"), robot::press_key(kEnterKey); }});
        dialog.DoModal();
        EXPECT_EQ(dialog.number, number);
        EXPECT_EQ(dialog.field.editor()->GetUnicode(0, INT16_MAX), text);
    }
    EXPECT_EQ(GetAsciiText(kVerseText, verse), "xLau- de");
    EXPECT_EQ(GetAsciiText(kBlockText, block.rawText), "xTrio");
}

}  // namespace
