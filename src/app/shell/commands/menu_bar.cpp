#include "app/shell/commands/menu_bar.h"

#include <algorithm>

#include "app/shell/commands/commands.h"
#include "app/shell/current_tool.h"
#include "app/shell/life/program_options.h"
#include "app/shell/life/start_up.h"
#include "app/shell/playback_asks.h"

using platform::Menu;
using platform::MenuItem;

namespace {

constexpr int16_t kMenusOfTheBar[] = {kFileMenu, kEditMenu, kUtilitiesMenu, kViewMenu, kOptionsMenu,
                                      kMIDIMenu, kToolMenu, kWindowMenu,    kHelpMenu};

bool in_sight(const MenuItem& item) { return !item.line && !item.hidden; }
bool usable(const MenuItem& item) { return in_sight(item) && item.enabled; }

void apply_rule(MenuItem& item, const CommandRule& rule) {
    item.hidden = rule.offered && !rule.offered();
    item.enabled = !item.hidden && (!rule.enabled || rule.enabled());
    item.checked = !item.hidden && rule.checked && rule.checked();
    if (rule.text && !item.hidden) item.text = rule.text();
}

void leave_to_tools(MenuItem& item) {
    item.hidden = !IsClaimedByTool(item.code);
    item.enabled = item.checked = false;
}

// In a tool's own menu, the items without a rule stay as the tool left them.
void apply_rules(Menu& menu, bool of_tool) {
    if (const MenuList* list = ListOf(menu.id)) list->fill(menu);
    for (MenuItem& item : menu.items) {
        if (item.submenu) apply_rules(*item.submenu, of_tool);
        if (const CommandRule* rule = RuleOf(item.code))
            apply_rule(item, *rule);
        else if (item.code != 0 && !item.submenu && !of_tool)
            leave_to_tools(item);
    }
}

void let_tool_adjust(Menu& menu) {
    if (menu.id != 0) CurrentTool().DoAdjustMenus(menu);
    for (const MenuItem& item : menu.items)
        if (item.submenu) let_tool_adjust(*item.submenu);
}

void dim_for_playback(Menu& menu) {
    for (MenuItem& item : menu.items) {
        const CommandRule* rule = RuleOf(item.code);
        if (item.submenu)
            dim_for_playback(*item.submenu);
        else if (!rule || !rule->during_playback)
            item.enabled = false;
    }
}

// A submenu without a rule of its own is as present and as usable as its items.
void follow_submenus(Menu& menu) {
    for (MenuItem& item : menu.items) {
        if (!item.submenu) continue;
        follow_submenus(*item.submenu);
        if (RuleOf(item.code)) continue;
        item.hidden = !ListOf(item.submenu->id) && std::ranges::none_of(item.submenu->items, in_sight);
        item.enabled = std::ranges::any_of(item.submenu->items, usable);
    }
}

// Its submenus were adjusted with it.
void adjust_opening_menu(Menu& menu) {
    if (std::ranges::count(platform::menu_bar(), &menu)) AdjustMenus(menu);
}

void set_up_menu_bar() {
    for (const int16_t id : kMenusOfTheBar) platform::add_to_menu_bar(id, platform::kEndOfMenuBar);
    platform::set_menu_handlers({DoMenuCommand, adjust_opening_menu});
}

void take_down_menu_bar() {
    platform::set_menu_handlers({});
    while (!platform::menu_bar().empty()) DeleteTamsorToolMenu(platform::menu_bar().back()->id);
}

const StartUpStep kMenuBar(Stage::kMenus, set_up_menu_bar, take_down_menu_bar);

}  // namespace

void AdjustMenus(Menu& menu) {
    const bool of_tool = IsToolMenu(menu.id);
    apply_rules(menu, of_tool);
    let_tool_adjust(menu);
    if (!of_tool && GetPlaybackIsActive()) dim_for_playback(menu);
    if (!of_tool) follow_submenus(menu);
}

void AdjustMenuBar() {
    for (Menu* menu : std::vector(platform::menu_bar())) {
        AdjustMenus(*menu);
        const bool empty = menu->id != kWorksheetsMenu && std::ranges::none_of(menu->items, in_sight);
        menu->hidden = empty || (menu->id == kToolMenu && !ShowToolMenu);
    }
    EnableToolMenus(!GetPlaybackIsActive());
}

void AddWorksheetsMenu() { platform::add_to_menu_bar(kWorksheetsMenu, kWindowMenu); }
bool HasWorksheetsMenu() { return std::ranges::count(platform::menu_bar(), platform::menu(kWorksheetsMenu)); }
