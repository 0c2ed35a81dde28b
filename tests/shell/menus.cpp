// The menu bar, the table of commands and the way of the keys, in the whole program.
#include <gmock/gmock.h>

#include <filesystem>

#include "app/dialogs/answers.h"
#include "app/dialogs/record.h"
#include "app/dialogs/targets.h"
#include "app/shell/commands/commands.h"
#include "app/shell/commands/menu_bar.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/life/open_requests.h"
#include "app/shell/life/program_options.h"
#include "app/tools/tool.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/undo_steps.h"
#include "engine/utility/menu_items.h"
#include "platform/controls/drawn.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "platform/web.h"
#include "platform/windows/alerts.h"
#include "platform/windows/main_window.h"
#include "platform/windows/windows.h"
#include "shell/scores.h"
#include "support/program.h"
#include "support/support.h"

namespace {

using namespace platform;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

class Menus : public testing::Test {
protected:
    // The items without a code, the checked one with a star.
    static std::vector<std::string> list_of(int16_t id) {
        AdjustMenuBar();
        std::vector<std::string> texts;
        for (const MenuItem& item : menu(id)->items)
            if (!item.code && !item.line) texts.push_back(item.text + (item.checked ? "*" : ""));
        return texts;
    }

    void choose_text(int16_t id, const std::string& text) {
        AdjustMenuBar();
        const auto& items = menu(id)->items;
        program.choose(
            -(id * 65536 + int(std::ranges::find(items, text, &MenuItem::text) - items.begin()) + 1));
    }

    void open(const std::vector<FilePath>& files) {
        RequestOpening(files);
        run_waiting();
    }

    support::Program program;
    AlertRecorder told;
};

TEST_F(Menus, ShowWhatIsRegisteredAndFollowTheState) {
    EXPECT_EQ(program.state_of(command("save")), "dim");
    EXPECT_EQ(program.state_of(command("AMuS")), "checked");
    program.choose(command("AMuS"));
    EXPECT_EQ(program.state_of(command("AMuS")), "enabled");
    EXPECT_TRUE(DoMenuCommand(command("Tile")));  // without a window
    EXPECT_FALSE(DoMenuCommand(command("none")));

    int runs = 0;
    Menu own;
    own.items = {{.text = "Holder", .submenu = std::make_shared<Menu>()}};
    own.items[0].submenu->items = {{.code = command("test"), .text = "Test"}};
    const MenuItem& holder = own.items[0];
    AdjustMenus(own);
    EXPECT_TRUE(holder.hidden);
    const Commands registered{{.code = command("test"), .run = [&] { ++runs; }, .enabled = DocumentInFront}};
    AdjustMenus(own);
    EXPECT_TRUE(!holder.hidden && !holder.enabled);
    DoMenuCommand(command("test"));
    EXPECT_EQ(runs, 0);

    program.press('N', kCommand);
    EXPECT_EQ(program.state_of(command("save")), "enabled");
    AdjustMenus(own);
    EXPECT_TRUE(holder.enabled);
    DoMenuCommand(command("test"));
    EXPECT_EQ(runs, 1);
}

TEST_F(Menus, LookingAtThemChangesNoDocumentAndCostsNoRedo) {
    Document& score = new_score();
    change(score);
    program.press('Z', kCommand);
    const uint32_t last_step = GetLastTransactionID();
    AdjustMenuBar();
    EXPECT_EQ(GetLastTransactionID(), last_step);
    EXPECT_FALSE(score.IsModified());
    EXPECT_EQ(program.state_of(command("redo")), "enabled");
}

TEST_F(Menus, AFieldGetsPlainKeysAndTheMenusTheirShortcuts) {
    new_score();
    std::u32string typed;
    Target field(nullptr, front_document(),
                 {.key = [&](const Event& key) { return typed += key.character, true; }});
    TargetHandler::SetCurrentTarget(&field);
    robot::type(U"e5");
    program.press('E', kCommand);
    EXPECT_TRUE(typed == U"e5");
    EXPECT_EQ(GetTmxView(), kScrollingView);
    program.press('E', kCommand);
    EXPECT_EQ(GetTmxView(), kPageView);
}

// Claims Ctrl+S, takes 'clos', and notes what reaches it.
class GreedyTool : public TamsorTool {
public:
    GreedyTool() : TamsorTool({.id = TTID_Measure}) {}
    std::string heard;

private:
    bool DoKeyDownSearchHandler(const TM_KEYDOWN_DATA& key) override {
        return key.command && key.base_key == 'S';
    }
    bool DoKeyDownHandler(const TM_KEYDOWN_DATA& key) override { return heard += char(key.base_key), true; }
    bool DoKeyUpHandler(const TM_KEYDOWN_DATA& key) override {
        return heard += key.base_key == 'X' ? "^" : "", true;
    }
    bool DoMenuHandler(const TM_MENU_DATA& chosen) override { return chosen.code == command("clos"); }
    bool DoMenuDoneHandler(const TM_MENU_DATA&) override { return heard += '.', true; }
    bool DoAdjustMenusHandler(Menu& menu) override { return MenuEnable(&menu, command("NewD"), false); }
};

TEST_F(Menus, TheToolComesBeforeThem) {
    const RegisteredTool<GreedyTool> tool;
    new_score();
    SetCurrentTool(TTID_Measure);
    for (const char key : {'S', 'W', 'N'}) program.press(key, kCommand);
    program.press('X');
    EXPECT_EQ(tool->heard, "S.NX^");
    EXPECT_EQ(Document::all().size(), 1);
    Document::CloseAll();
}

TEST_F(Menus, TheWindowMenuListsTheDocumentsByTitle) {
    const FilePath one = write_score(program.home() / "one" / "b.tqs");
    open({one, write_score(program.home() / "A & B.tqs"), write_score(program.home() / "two" / "b.tqs")});
    const std::string home = program.home().string();
    EXPECT_THAT(list_of(kWindowMenu),
                ElementsAre("A & B.tqs", "b.tqs (" + home + "/one)", "b.tqs (" + home + "/two)*"));

    program.choose(-(kWindowMenu * 65536 + int(menu(kWindowMenu)->items.size()) - 1));
    EXPECT_EQ(GetCurrentDocument()->file().GetFullPath(), one);
    program.choose(command("Tile"));
    program.picture("shell-tiled");
    Document::CloseAll();
    EXPECT_THAT(list_of(kWindowMenu), IsEmpty());
}

TEST_F(Menus, RecentFilesAreTheLastTenAndOneThatIsGoneIsDropped) {
    const auto file = [this](int number) { return program.home() / (std::to_string(number) + ".tqs"); };
    for (int number = 0; number < 11; ++number) {
        open({write_score(file(number))});
        Document::CloseAll();
    }
    program.restart();
    choose_text(kRecentFilesMenu, "3.tqs");
    EXPECT_EQ(GetCurrentDocument()->GetDescriptor(), "3.tqs");
    std::filesystem::remove(file(9));
    choose_text(kRecentFilesMenu, "9.tqs");
    ASSERT_EQ(told.alerts.size(), 1);
    EXPECT_THAT(told.alerts[0].text, testing::HasSubstr("9.tqs"));
    EXPECT_THAT(list_of(kRecentFilesMenu), ElementsAre("3.tqs", "10.tqs", "8.tqs", "7.tqs", "6.tqs", "5.tqs",
                                                       "4.tqs", "2.tqs", "1.tqs"));
}

TEST_F(Menus, DroppedFilesWaitForTheDialogAnOpenOneOnlyComesForwardAndATemplateIsCopied) {
    const FilePath first = write_score(program.home() / "first.tqs"),
                   second = write_score(program.home() / "second.tqs"),
                   band = write_score(program.home() / "band.ttm");
    const DialogScripts scripts({[&](EDLG about) {
        MainWindow::the()->on_drop_files({first, band, second, band, first});
        run_waiting();
        EXPECT_THAT(Document::all(), IsEmpty());
        press(about, 1);
    }});
    program.choose(command("abou"));
    ASSERT_TRUE(happens(DocumentInFront));
    EXPECT_THAT(list_of(kWindowMenu),
                ElementsAre(StartsWith("Untitled"), StartsWith("Untitled"), "first.tqs*", "second.tqs"));
}

TEST_F(Menus, TheAboutBoxOpensTheDealersLinksButNoProgram) {
    ComponentFilesFolder = program.home();
    ComponentFilesFolderEnabled = true;
    replace_file(program.home() / "dealer.ini",
                 "[Dealer]\nWeb=file:///bin/sh\nEMail=mailto:dealer@example.org\n");
    std::vector<std::string> opened;
    address_opener = [&](const std::string& address) { return opened.push_back(address), true; };
    const DialogScripts scripts({[](EDLG about) {
        run_waiting();
        about.form()->picture().save(support::picture_path("shell-about"));
        for (const int16_t link : {5, 6})
            robot::click(*static_cast<DrawnControl*>(about.form()->item(link))->view(), {5, 5});
        robot::press_key('X');
        run_waiting();
        EXPECT_TRUE(FindTmxDlgStuff(about)->ended);
    }});
    program.choose(command("abou"));
    address_opener = {};
    EXPECT_THAT(opened, ElementsAre("mailto:dealer@example.org"));
    EXPECT_EQ(told.alerts.size(), 1);
}

}  // namespace
