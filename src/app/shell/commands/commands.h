#pragma once

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <string>
#include <vector>

#include "platform/windows/menus.h"

// The table of commands. Whoever builds a command registers it in the same file:
//
//     const Commands kFileCommands{
//         {.code = command("save"), .run = [] { DoSave(OptionHeld()); }, .enabled = DocumentInFront},
//     };
//
// Menus show only the items whose commands are registered, so the files of resources/menus name them all.

using platform::command;
using platform::Command;

// What a command does, and how its menu items look. The rules only read: they are asked whenever a menu
// opens or a shortcut is pressed.
struct CommandRule {
    Command code = 0;
    std::function<void()> run = {};          // after the current tool has passed; none: only tools do it
    std::function<bool()> enabled = {};      // none: always
    std::function<bool()> checked = {};      // none: never
    std::function<std::string()> text = {};  // none: that of the menu's file
    std::function<bool()> offered = {};      // false leaves the item out; none: always there
    bool during_playback = false;            // all others rest while music plays
};

// Registers commands for as long as it lives. A code has one owner.
class Commands {
public:
    Commands(std::initializer_list<CommandRule> rules) : Commands(std::vector(rules)) {}
    explicit Commands(std::vector<CommandRule> rules);
    ~Commands();
    Commands(const Commands&) = delete;
    Commands& operator=(const Commands&) = delete;

private:
    std::vector<CommandRule> rules_;
};

// Says that a tool carries these commands of the common menus out, as many tools do with 'copy'. Without a
// rule in the table their items are shown, and dim until the current tool enables them. The items of a tool's
// own menus need no claim.
class ToolClaims {
public:
    ToolClaims(std::initializer_list<Command> codes);
};

// The items of a menu that have no code: recent files, windows.
struct MenuList {
    int16_t menu = 0;
    // Puts them into the menu anew, with their states. Those with a code get theirs from the table
    // afterwards.
    std::function<void(platform::Menu&)> fill;
    // Items count from 1, lines too. False when it was nothing.
    std::function<bool(int16_t item)> chosen;
};

// Registers a list: `const ListedMenu kRecentFiles({kRecentFilesMenu, fill, chosen});`
class ListedMenu {
public:
    explicit ListedMenu(MenuList list);
};

// Null when nobody registered it.
const CommandRule* RuleOf(Command code);
const MenuList* ListOf(int16_t menu);
bool IsClaimedByTool(Command code);

// Every menu choice and shortcut ends here: the current tool is asked first, then the table, which does
// nothing for a command whose rule disables it. False when nobody knows the command.
bool DoMenuCommand(Command code);
bool DoMenuCommandPos(int16_t menu, int16_t item);

// For rules and handlers.
bool DocumentInFront();
bool OptionHeld();
bool ShiftHeld();
