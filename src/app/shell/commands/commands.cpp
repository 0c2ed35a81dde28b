#include "app/shell/commands/commands.h"

#include <cstdio>
#include <cstdlib>
#include <map>
#include <set>

#include "app/shell/current_tool.h"
#include "app/shell/message_bar.h"
#include "platform/event.h"
#include "platform/windows/windows.h"

namespace {

// Filled before main(), from files whose order nobody knows.
struct Table {
    std::map<Command, const CommandRule*> rules;
    std::set<Command> claims;
    std::map<int16_t, MenuList> lists;
};

Table& table() {
    static Table the_table;
    return the_table;
}

[[noreturn]] void refuse_second_owner(Command code) {
    std::fprintf(stderr, "The command '%c%c%c%c' is registered twice.\n", char(code >> 24), char(code >> 16),
                 char(code >> 8), char(code));
    std::abort();
}

Command simplified(Command code) {
    if (code >= 0) return code;
    const platform::MenuPlace place = platform::place_of(code);
    const platform::Menu* menu = platform::menu(place.menu);
    if (!menu || place.item < 1 || size_t(place.item) > menu->items.size()) return code;
    const Command own = menu->items[place.item - 1].code;
    return own != 0 ? own : code;
}

bool run_from_table(Command code) {
    if (code < 0) {
        const platform::MenuPlace place = platform::place_of(code);
        return DoMenuCommandPos(place.menu, place.item);
    }
    const CommandRule* rule = RuleOf(code);
    if (!rule) return IsClaimedByTool(code);
    if (rule->run && (!rule->enabled || rule->enabled())) rule->run();
    return true;
}

}  // namespace

Commands::Commands(std::vector<CommandRule> rules) : rules_(std::move(rules)) {
    for (const CommandRule& rule : rules_)
        if (!table().rules.emplace(rule.code, &rule).second) refuse_second_owner(rule.code);
}

Commands::~Commands() {
    for (const CommandRule& rule : rules_) table().rules.erase(rule.code);
}

ToolClaims::ToolClaims(std::initializer_list<Command> codes) { table().claims.insert(codes); }

ListedMenu::ListedMenu(MenuList list) { table().lists.emplace(list.menu, list); }

const CommandRule* RuleOf(Command code) {
    const auto found = table().rules.find(code);
    return found == table().rules.end() ? nullptr : found->second;
}

const MenuList* ListOf(int16_t menu) {
    const auto found = table().lists.find(menu);
    return found == table().lists.end() ? nullptr : &found->second;
}

bool IsClaimedByTool(Command code) { return table().claims.contains(code); }

bool DoMenuCommand(Command code) {
    EndPassingMessage();
    const TM_MENU_DATA message(simplified(code), true);
    const bool handled = CurrentTool().DoMenu(message) || run_from_table(message.code);
    CurrentTool().DoMenuDone(message);
    return handled;
}

bool DoMenuCommandPos(int16_t menu, int16_t item) {
    const MenuList* list = ListOf(menu);
    return list && list->chosen(item);
}

bool DocumentInFront() { return platform::front_document() != nullptr; }
bool OptionHeld() { return platform::held_modifiers() & platform::kOption; }
bool ShiftHeld() { return platform::held_modifiers() & platform::kShift; }
