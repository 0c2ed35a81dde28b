// write-shortcuts TEMPLATE PAGE
//
// Fills the help page of keyboard shortcuts: <!--menus--> becomes the keys of the menus, <!--notes--> and
// <!--frets--> those of simple entry. Asks the started program, so that it lists what is offered and nothing
// else. The build runs it in folders of its own.
#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <iostream>
#include <map>
#include <sstream>
#include <vector>

#include "app/settings/key_commands.h"
#include "app/shell/commands/menu_bar.h"
#include "app/shell/life/start_up.h"
#include "engine/utility/texts/texts.h"
#include "platform/application.h"
#include "platform/event.h"
#include "platform/windows/menus.h"

using platform::Menu;
using platform::MenuItem;

namespace {

constexpr int16_t kTextMenu = 500, kSimpleMenu = 415;
constexpr char kAnyEntry[] = "Notes and Rests";

std::string escaped(const std::string& text) {
    std::string html;
    for (const char letter : text)
        html += letter == '&'   ? "&amp;"
                : letter == '<' ? "&lt;"
                : letter == '>' ? "&gt;"
                                : std::string(1, letter);
    return html;
}

std::string key(const std::string& keys) { return "<kbd>" + escaped(keys) + "</kbd>"; }

std::string row(std::initializer_list<std::string> cells) {
    std::string html = "<tr>";
    for (const std::string& cell : cells) html += "<td>" + cell + "</td>";
    return html + "</tr>\n";
}

std::string table(const std::string& title, const std::string& head, const std::string& rows) {
    if (rows.empty()) return {};
    return "<h3>" + escaped(title) + "</h3>\n<table>\n" + head + rows + "</table>\n";
}

std::string rows_of(const Menu& menu, const std::string& path = {}) {
    std::string rows;
    for (const MenuItem& item : menu.items) {
        if (item.line || item.hidden) continue;
        if (item.submenu)
            rows += rows_of(*item.submenu, path + item.text + " > ");
        else if (!item.keys.empty())
            rows += row({escaped(path + item.text), key(item.keys)});
    }
    return rows;
}

std::string keys_of_menus() {
    AdjustMenuBar();
    std::vector<const Menu*> menus(platform::menu_bar().begin(), platform::menu_bar().end());
    menus.push_back(platform::menu(kTextMenu));  // in the bar while its tool is chosen
    std::string html;
    for (const Menu* menu : menus) html += table(menu->title, {}, rows_of(*menu));
    return html;
}

// The tool's menu and its submenus are the headings, in their order.
struct Headings {
    std::vector<std::string> all;
    std::map<int32_t, std::string> of_code;

    void add(const Menu& menu, const std::string& title) {
        if (!std::ranges::count(all, title)) all.push_back(title);
        for (const MenuItem& item : menu.items) {
            if (item.code) of_code[item.code] = title;
            if (item.submenu) add(*item.submenu, item.text);
        }
    }
};

// Keys without the keypad's, then those of the keypad.
std::pair<std::string, std::string> keys_of(const KeyCommand& command) {
    std::string keys, keypad;
    for (const KCCommandShortcut& shortcut : command.keys) {
        if (shortcut.key == platform::kKeypadClearKey &&
            shortcut != KCCommandShortcut{shortcut.command, shortcut.key})
            continue;  // no keyboard of today has it, and nothing stands in for these
        const std::string stroke = shortcut.KeystrokeString();
        const bool on_keypad =
            shortcut.key == platform::kEnterKey || stroke.find("Num ") != std::string::npos;
        std::string& cell = on_keypad ? keypad : keys;
        cell += (cell.empty() ? "" : " ") + key(stroke);
    }
    return {keys, keypad};
}

// A command without a name does nothing. One without an item in the menu goes with the one before it.
std::string keys_of_mode(KCMD_MODE mode) {
    Headings headings;
    headings.add(*platform::menu(kSimpleMenu), kAnyEntry);
    std::map<std::string, std::string> rows;
    std::string heading;
    for (const KeyCommand& command : KeyCommandsOf(mode)) {
        const std::string name = HardGetString(command.name);
        if (headings.of_code.contains(command.menu_code))
            heading = headings.of_code[command.menu_code];
        else if (command.menu_code && !name.empty())
            heading = kAnyEntry;
        const auto [keys, keypad] = keys_of(command);
        if (!name.empty() && !(keys + keypad).empty()) rows[heading] += row({escaped(name), keys, keypad});
    }
    std::string html;
    for (const std::string& title : headings.all)
        html += table(title, "<tr><th></th><th>Any keyboard</th><th>Keypad</th></tr>\n", rows[title]);
    return html;
}

std::string read(const char* path) {
    std::ostringstream text;
    text << std::ifstream(path).rdbuf();
    return text.str();
}

bool fill(std::string& page, const std::string& mark, const std::string& html) {
    const size_t place = page.find(mark);
    if (place == std::string::npos || html.empty()) return false;
    page.replace(place, mark.size(), html);
    return true;
}

}  // namespace

int main(int argc, char** argv) {
    if (argc != 3) {
        std::cerr << "write-shortcuts TEMPLATE PAGE\n";
        return EXIT_FAILURE;
    }
    const platform::Application application(argc, argv);
    InitApp();
    std::string page = read(argv[1]);
    const bool filled = fill(page, "<!--menus-->", keys_of_menus()) &&
                        fill(page, "<!--notes-->", keys_of_mode(kSimpleEntryKeys)) &&
                        fill(page, "<!--frets-->", keys_of_mode(kTablatureKeys));
    ExitApp();
    if (filled && std::ofstream(argv[2]) << page << std::flush) return EXIT_SUCCESS;
    std::cerr << "write-shortcuts: can't write " << argv[2] << '\n';
    return EXIT_FAILURE;
}
