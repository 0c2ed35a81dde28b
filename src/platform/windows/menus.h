#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/geometry.h"

namespace platform {

class View;
struct Event;
struct Menu;

// What a chosen item stands for: its four characters, or -(menu id * 65536 + item number) for an item that
// has none. 0 is no command.
using Command = int32_t;

consteval Command command(const char (&code)[5]) {
    return static_cast<Command>(uint32_t{static_cast<uint8_t>(code[0])} << 24 |
                                static_cast<uint8_t>(code[1]) << 16 | static_cast<uint8_t>(code[2]) << 8 |
                                static_cast<uint8_t>(code[3]));
}

// Change an item as you like: a menu is read anew each time it opens.
struct MenuItem {
    Command code = 0;
    std::string text = {};
    std::string keys = {};  // "Ctrl+Shift+N": shown beside the text, caught by nobody
    bool line = false;      // a line between groups, no item
    bool enabled = true;
    bool checked = false;
    std::shared_ptr<Menu> submenu = {};
    bool italic = false;
    std::string family = {};  // of the font that it is written in; empty: that of all menus
    bool hidden = false;      // it keeps its number; lines that have nothing to part go with it
};

// Who hears of the menus of a bar.
struct MenuHandlers {
    std::function<void(Command)> chosen;
    std::function<void(Menu&)> adjust;  // before a menu opens: to enable, check and rename its items
};

struct Menu {
    int16_t id = 0;
    std::string title;
    bool enabled = true;
    std::vector<MenuItem> items;
    bool hidden = false;    // from the bar
    std::string help = {};  // the page that a context menu offers behind its items

    // The item of this command here or in a submenu.
    MenuItem* find(Command code);
};

// The menu of this id: read from the resources when first asked for, then kept with its changes.
Menu* menu(int16_t id);

// The menu bar, from left to right. Before 0: at the end, but left of Window and Help.
inline constexpr int16_t kEndOfMenuBar = -1;
void add_to_menu_bar(int16_t id, int16_t before = 0);
void remove_from_menu_bar(int16_t id);
const std::vector<Menu*>& menu_bar();
// After a title of the bar was changed, enabled or disabled.
void redraw_menu_bar();

// The first item of the bar with this command; nothing when no menu there holds it.
MenuItem* menu_item(Command code);

// Every command chosen in the main window's bar comes here.
void set_menu_handlers(MenuHandlers handlers);

// Where a command without a code stands; for other commands where the bar shows them first. Items count from
// 1, lines too; 0 and 0 when it stands nowhere.
struct MenuPlace {
    int16_t menu = 0;
    int16_t item = 0;
};
MenuPlace place_of(Command command);

// The command of the enabled item that shows these keys; 0 when there is none.
Command command_of_keys(const Event& key, const std::vector<Menu*>& menus = menu_bar());

// Opens the menu at a place in the view and answers what was chosen there; 0 for nothing.
Command choose_from(Menu& menu, const View& view, Point place);

}  // namespace platform

// Menus that come and go with a tool.
void AddTamsorToolMenu(int16_t menu, int16_t before = 0);
void DeleteTamsorToolMenu(int16_t menu);
bool IsToolMenu(int16_t menu);
void EnableToolMenus(bool enable);
