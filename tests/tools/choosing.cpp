#include <gtest/gtest.h>

#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/life/preferences.h"
#include "app/shell/life/program_options.h"
#include "app/shell/music_view.h"
#include "app/shell/palettes/palette_view.h"
#include "app/shell/palettes/palette_windows.h"
#include "app/tools/tool.h"
#include "engine/store/notices.h"
#include "engine/store/undo/undo_info.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "platform/windows/look.h"
#include "platform/windows/menus.h"
#include "platform/windows/windows.h"
#include "support/program.h"

using namespace platform;

namespace {

constexpr int16_t kSomeMenu = 230;
constexpr auto kHalfNote = TMXTOOLID(103), kEraser = TMXTOOLID(100), kCrescendo = TMXTOOLID(203);

std::string diary;

std::string heard() {
    run_waiting();
    return std::exchange(diary, "");
}

// Writes down what it hears.
struct Hearer : TamsorTool {
    explicit Hearer(TMXTOOLID id) : TamsorTool({.id = id, .menu = id == TTID_Text ? kSomeMenu : int16_t(0)}) {
        tools::Register(*this);
    }
    ~Hearer() override { tools::Unregister(*this); }

    bool note(const std::string& what, int number) {
        diary += what + std::to_string(number) + ' ';
        return true;
    }
    bool OffersButton(TMXTOOLID button) const override { return button != lacks; }
    bool DoToolInitHandler(TOOL_INIT_MODE) override { return note("+", id()) && !refuses; }
    bool DoToolExitHandler(TOOL_INIT_MODE) override { return note("-", id()); }
    bool DoUndoneHandler(const DOCUNDOINFO&) override { return note("undone", id()); }
    bool DoPaletteClickHandler(const TM_PALETTE_DATA& c) override {
        return note(c.opened_tool ? "opened" : "button", c.button);
    }
    bool DoPaletteDoubleClickHandler(const TM_PALETTE_DATA& c) override { return note("twice", c.button); }
    bool DoMouseClickHandler(const TM_MOUSECLICK_DATA& c) override {
        return note(c.double_click ? "double" : c.shift ? "shifted" : "click", c.point.h.value);
    }
    bool DoRightMouseUpHandler(const TM_MOUSECLICK_DATA& c) override {
        return note("right", c.point.h.value);
    }
    bool DoKeyDownHandler(const TM_KEYDOWN_DATA& key) override {
        return note(std::string(1, char(key.base_key)), key.virtual_key);
    }

    TMXTOOLID lacks = TTID_None;
    bool refuses = false;
};

Point middle(PaletteID palette, TMXTOOLID tool) {
    const Rect cell = GetToolPalette(palette)->CellOf(tool);
    return {(cell.left + cell.right) / 2, (cell.top + cell.bottom) / 2};
}

void click(TMXTOOLID tool, int clicks = 1) {
    robot::click(*GetToolPalette(PaletteOf(tool)), middle(PaletteOf(tool), tool), 0, clicks);
    run_waiting();
}

bool tool_menu_shows() { return std::ranges::count(menu_bar(), kSomeMenu, &Menu::id) != 0; }

class Tools : public testing::Test {
protected:
    Tools() { open_document(); }
    void open_document() {
        view = &Document::OpenDocument({}, kNewFromDefaults)->front_window().GetMusicView();
        heard();
    }

    Hearer entry{TTID_SimpleEntry}, text{TTID_Text}, shapes{TTID_SmartShapes}, unsupported{TTID_Clef};
    support::Program program;
    MusicView* view;
};

}  // namespace

TEST_F(Tools, AreChosenByPaletteMenuAndKeys) {
    click(TTID_Text);
    EXPECT_EQ(heard(), "-6 +28 opened28 ");
    EXPECT_EQ(program.state_of(command("TOTx")), "checked");
    EXPECT_TRUE(tool_menu_shows());

    click(kHalfNote, 2);
    EXPECT_EQ(heard(), "-28 +6 opened103 twice103 ");
    EXPECT_EQ(program.state_of(command("TOeH")), "checked");
    EXPECT_FALSE(tool_menu_shows());

    // Each shape is a tool of its own.
    program.choose(command("TOsS"));
    program.choose(command("TOsC"));
    EXPECT_EQ(heard(), "-6 +20 opened201 -20 +20 button203 ");
    EXPECT_EQ(GetCurrentTool(), kCrescendo);
    EXPECT_EQ(program.state_of(command("TOeH")), "enabled");

    // To the main palette, to the notes, one row down; then the document has the keys again.
    for (const uint16_t key : {kF6Key, kF6Key, kDownKey, kReturnKey, kDownKey}) program.press(key);
    EXPECT_EQ(heard(),
              "-20 +6 opened104 \x1F"
              "31 ");
}

TEST_F(Tools, OnlyThoseThatWorkAreOffered) {
    entry.lacks = kEraser;
    RefreshPalettes();
    for (const auto& [tool, code] : {std::pair{kEraser, command("TOeR")}, {TTID_Clef, command("TOCl")}}) {
        SetCurrentTool(tool);
        EXPECT_EQ(heard(), "");
        EXPECT_EQ(program.state_of(code), "hidden");
        EXPECT_TRUE(GetToolPalette(PaletteOf(tool))->CellOf(tool).empty());
    }
    EXPECT_FALSE(GetTamsorToolFromID(TMXTOOLID(204)).DoSelectAll());
    EXPECT_FALSE(CurrentTool().DoSelectAll());
}

TEST_F(Tools, HearOfClicksAndKeys) {
    robot::click(*view, {200, 100}, 0, 3);
    robot::click(*view, {300, 100}, kShift);
    robot::click(*view, {400, 100}, kControl);
    EXPECT_EQ(heard(), "click200 double200 click200 shifted300 right400 ");
    program.press('C');
    program.press(kKeypad0Key + 5);
    program.press(kKeypadPointKey);
    EXPECT_EQ(heard(), "C99 553 .558 ");
}

TEST_F(Tools, AreSuspendedOnceAndKeepTheirMenu) {
    SetCurrentTool(TTID_Text);
    heard();
    {
        const StSuspendTool outer;
        { const StSuspendTool inner; }
        EXPECT_TRUE(tool_menu_shows());
        EXPECT_FALSE(text.DoKeyDown({}));
        notices::step_undone({.tool = TTID_SmartShapes, .name = {}, .tool_data = {}});
    }
    EXPECT_EQ(heard(), "-28 undone20 +28 ");
    {
        const StSuspendTool suspended;
        SetCurrentTool(TTID_SimpleEntry);
    }
    EXPECT_FALSE(tool_menu_shows());
    EXPECT_TRUE(CurrentTool().Reset());
    EXPECT_EQ(heard(), "-28 +6 opened6 -6 +6 ");

    // A borrowed tool leaves the open one open.
    EXPECT_TRUE(text.DoToolInit(kBorrowTool) && !tool_menu_shows() && text.DoToolExit(kBorrowTool));
    EXPECT_FALSE(entry.DoToolInit(kChangeTool));
    EXPECT_TRUE(entry.DoKeyDown({}));
}

TEST_F(Tools, OneThatWasRefusedCanBeChosenAgain) {
    text.refuses = true;
    click(TTID_Text);
    EXPECT_EQ(GetOpenedToolID(), TTID_None);
    EXPECT_FALSE(tool_menu_shows());
    text.refuses = false;

    Document::CloseAll();
    SetCurrentTool(TTID_Text);
    EXPECT_EQ(GetOpenedToolID(), TTID_None);
    open_document();
    EXPECT_EQ(GetOpenedToolID(), TTID_Text);
}

TEST_F(Tools, PalettesComeWithTheirToolAndAreRemembered) {
    const auto shown = [this](Command toggle) { return program.state_of(toggle) == "checked"; };
    AutoClosePalettes = true;
    click(TTID_SmartShapes);
    EXPECT_TRUE(shown(command("PaSS")));
    click(TTID_Text);
    EXPECT_FALSE(shown(command("PaSS")));

    const Point text_was = middle(kMainPalette, TTID_Text),
                entry_was = middle(kMainPalette, TTID_SimpleEntry);
    robot::drag(*GetToolPalette(kMainPalette), entry_was, text_was, kShift);
    run_waiting();
    EXPECT_EQ(middle(kMainPalette, TTID_Text), entry_was);
    EXPECT_EQ(GetCurrentTool(), TTID_Text);

    program.choose(command("PaSR"));
    SaveProgramOptions();
    program.restart();
    open_document();
    EXPECT_EQ(GetCurrentTool(), TTID_Text);
    EXPECT_TRUE(shown(command("PaSi")));
    EXPECT_FALSE(shown(command("PaSR")));
}

TEST(Palettes, ShowAllButtonsInLightAndDark) {
    std::vector<std::unique_ptr<Hearer>> all;
    for (const TMXTOOLID tool : Palette::Load(kMainPalette).Order())
        all.push_back(std::make_unique<Hearer>(tool));
    support::Program program;
    Document::OpenDocument({}, kNewFromDefaults);
    SetCurrentTool(TTID_SmartShapes);
    SetCurrentTool(kHalfNote);
    for (const bool dark : {true, false}) {
        set_dark(dark);
        program.picture(dark ? "palettes-dark" : "palettes");
    }
    for (const PaletteID id : {kMainPalette, kSimpleEntryPalette, kRestsPalette, kSmartShapePalette}) {
        PaletteView& palette = *GetToolPalette(id);
        for (const ToolButton& button : palette.palette().buttons) {
            const Rect cell = palette.CellOf(button.tool);
            EXPECT_TRUE(palette.bounds().contains({cell.right - 1, cell.bottom - 1})) << button.name;
            EXPECT_TRUE(!button.command || program.state_of(button.command) != "hidden") << button.name;
        }
    }
    EXPECT_EQ(GetToolPalette(kMainPalette)->hint(middle(kMainPalette, TTID_Text)), "Text");
}
