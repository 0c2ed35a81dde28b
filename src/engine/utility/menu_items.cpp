#include "engine/utility/menu_items.h"

#include "engine/utility/texts/texts.h"

using platform::Command;
using platform::Menu;
using platform::MenuItem;

namespace {

// Changes the items of a command in a menu and below it; only the first when asked. Answers the last one's
// menu.
template <class Change>
Menu* change(Menu& menu, Command command, bool first_only, const Change& change_item) {
    Menu* changed = nullptr;
    for (MenuItem& item : menu.items) {
        if (item.code == command) {
            change_item(item);
            changed = &menu;
        } else if (item.submenu) {
            if (Menu* below = change(*item.submenu, command, first_only, change_item)) changed = below;
        }
        if (changed && first_only) return changed;
    }
    return changed;
}

template <class Change>
Menu* change(Menu* menu, Command command, const Change& change_item) {
    if (menu) return change(*menu, command, true, change_item);
    Menu* changed = nullptr;
    for (Menu* each : platform::menu_bar())
        if (Menu* in = change(*each, command, false, change_item)) changed = in;
    return changed;
}

}  // namespace

Menu* MenuCheck(Menu* menu, Command command, bool check) {
    return change(menu, command, [=](MenuItem& item) { item.checked = check; });
}

Menu* MenuEnable(Menu* menu, Command command, bool enable) {
    return change(menu, command, [=](MenuItem& item) { item.enabled = enable; });
}

Menu* SetEMenuItemText(Menu* menu, Command command, int32_t text) {
    return change(menu, command, [=](MenuItem& item) { item.text = HardGetString(text); });
}

void MenuEnableSelf(int16_t menu, bool enable) {
    Menu* self = platform::menu(menu);
    if (!self || self->enabled == enable) return;
    self->enabled = enable;
    platform::redraw_menu_bar();
}
