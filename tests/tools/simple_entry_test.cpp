#include "tools/simple_entry_test.h"

#include <regex>
#include <sstream>

#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/music_view.h"
#include "app/shell/palettes/palette_view.h"
#include "app/shell/palettes/palette_windows.h"
#include "app/shell/tool_messages.h"
#include "app/tools/simple_entry/edited_frame.h"
#include "app/tools/simple_entry/selection.h"
#include "app/tools/simple_entry/tool_state.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/find_entries.h"
#include "engine/reports/page.h"
#include "engine/reports/page_space.h"
#include "engine/store/open_documents.h"
#include "engine/store/undo/edits.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "support/records.h"
#include "support/score_picture.h"

using namespace platform;

const std::map<std::string, TMXTOOLID> SimpleEntryTest::kButtons{
    {"whole", kWholeNoteTool},   {"half", kHalfNoteTool},    {"quarter", kQuarterNoteTool},
    {"eighth", kEighthNoteTool}, {"rest", kQuarterRestTool}, {"dot", kDotTool},
    {"sharp", kSharpTool},       {"natural", kNaturalTool},  {"raise", kHalfStepUpTool},
    {"tie", kTieTool},           {"grace", kGraceNoteTool},  {"tuplet", kTupletTool},
    {"eraser", kEraserTool},     {"repitch", kRepitchTool}};

void SimpleEntryTest::open(const std::string& text, const Preparation& prepare) {
    score.reset();
    Document::CloseAll();
    Document::OpenDocument({}, kNewFromDefaults);
    gSimpleToolState = {};
    const StUndoOff off;
    score.emplace(text, GetActiveDocumentID());
    if (prepare) prepare();
    support::space_music();
    NewUpdateMusicView(kUpdateNow);
    gSimpleEntryCursor.ValidateCaretPosition();
    run_waiting();
}

SimpleEntryTest::Preparation SimpleEntryTest::on_first_staff(std::function<void(STAFFSPEC&)> change) {
    return [change] {
        STAFFSPEC staff(1);
        change(staff);
        staff.SaveStaffSpec(1);
    };
}

MusicView& SimpleEntryTest::view() { return *GetCurrentMusicView(); }

static Point middle(const EBOUNDRECT& r) {
    return ToViewPoint(page_to_device({to_ovpu((r.left + r.right) / 2), to_ovpu((r.top + r.bottom) / 2)}));
}

std::optional<Point> SimpleEntryTest::place(const std::string& word) {
    static const std::regex kPlace(R"((?:(\d)/)?(\d)(?:\.(\d))?([:<#.~^])(?:([a-g])(\d))?)");
    std::smatch part;
    if (!std::regex_match(word, part, kPlace)) return {};
    const auto number = [&](int i) { return int16_t(part[i].matched ? std::stoi(part[i]) : 1); };
    const EPage& page = view().page_cache();
    IMTRACKER cell;
    find_imt(number(1), number(2), &cell);
    const int step = part[5].matched ? number(6) * 7 + (part.str(5)[0] - 'a' + 5) % 7 : 0;
    constexpr int kTopLine = 5 * 7 + 3;
    Point point = ToViewPoint(cell.CellToDevice(
        {cell.x + cell.width - 8, cell.topLine + to_ovpu(cell.lineSpacing / 2 * (step - kTopLine))}));
    if (!part[3].matched) return point;

    const int32_t entnum = EditedFrame(cell.staff, cell.measure).entry(int16_t(number(3) - 1))->entnum;
    const ENTREPORT& entry = *FindEntryReport(cell.staff, cell.measure, entnum);
    if (part[4] == "#") return middle(entry.notes.begin()->accidental);
    if (part[4] == ".") return middle(entry.notes.begin()->dots);
    for (const Tie_Object& tie : page.spanning.list<Tie_Object>())
        if (part[4] == "~" && tie.start.entry == entnum) return middle(tie.bounds);
    for (const Tuplet_Object& tuplet : page.spanning.list<Tuplet_Object>())
        if (part[4] == "^" && tuplet.start.entry == entnum) return middle(tuplet.bounds);
    point.x = middle(entry.bounds).x - (part[4] == "<" ? 8 : 0);
    return point;
}

void SimpleEntryTest::press_button(TMXTOOLID tool, int clicks) {
    const auto& palette = *GetToolPalette(PaletteOf(tool));
    const Rect cell = palette.CellOf(tool);
    gSimpleToolState.lastToolId = TTID_None;  // however fast the test is
    robot::click(palette, {(cell.left + cell.right) / 2, (cell.top + cell.bottom) / 2}, 0, clicks);
}

void SimpleEntryTest::act(const std::string& script) {
    std::istringstream words(script);
    for (std::string word; words >> word; run_waiting()) {
        const uint16_t held = support::take_modifiers(word);
        if (const auto button = kButtons.find(word.substr(word[0] == '+')); button != kButtons.end())
            press_button(button->second, word[0] == '+' ? 1 : 2);
        else if (const std::optional<Point> point = place(word))
            robot::click(view(), *point, held);
        else if (const uint16_t key = support::key_named(word))
            program.press(key, held);
        else
            program.choose(word[0] << 24 | word[1] << 16 | word[2] << 8 | word[3]);
    }
}

std::string SimpleEntryTest::music() const {
    const std::string text = score->text();
    const size_t start = text.find(':', text.find('\n')) + 2;
    const std::string staves = text.substr(std::min(start, text.size()));
    return staves.substr(0, staves.find_last_not_of(" |\n") + 1);
}

std::string SimpleEntryTest::focus() {
    const KCEntryCursor& caret = gSimpleEntryCursor;
    std::ostringstream text;
    if (caret.shown()) {
        text << "caret " << caret.inst() << '/' << caret.meas() << '@' << caret.odu().value / 1024.0;
    } else if (HasSimpleSelection()) {
        text << gSimpleSelInst << '/' << gSimpleSelMeas << '.'
             << EditedFrame(gSimpleSelInst, gSimpleSelMeas).SearchTGF(TENTRY::selEntNum) + 1 << ':';
        for (int note = 0; note < kMostNotes; ++note)
            if (TENTRY::selNotes >> note & 1) text << note + 1;
    }
    return text.str();
}

void SimpleEntryTest::expect_music(const std::vector<Case>& cases, const std::string& measures,
                                   const Preparation& prepare) {
    for (const auto& [before, script, after] : cases) {
        SCOPED_TRACE(before + " / " + script);
        open(measures + "\ntreble: " + before, prepare);
        act(script);
        EXPECT_EQ(music(), after);
        EXPECT_EQ(support::lost_records(), "");
    }
}
