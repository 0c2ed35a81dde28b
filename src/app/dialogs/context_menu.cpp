#include "app/dialogs/context_menu.h"

#include "engine/utility/texts/texts.h"
#include "platform/web.h"
#include "platform/windows/windows.h"
#include "texts/10192-help.h"

namespace {

using platform::Command;
using platform::Menu;
using platform::MenuItem;

// Its submenus are those of the Text menu, and show what the text tool has allowed there.
constexpr int16_t kTextEditorMenu = 18501;

Menu copy_of(Menu menu, bool enable_all) {
    for (MenuItem& item : menu.items) {
        item.enabled |= enable_all;
        if (item.submenu) item.submenu = std::make_shared<Menu>(copy_of(*item.submenu, enable_all));
    }
    return menu;
}

struct Place {
    Menu* menu = nullptr;
    size_t index = 0;
};

Place find(Menu& menu, Command command) {
    const platform::MenuPlace numbered = command < 0 ? platform::place_of(command) : platform::MenuPlace();
    for (size_t index = 0; index < menu.items.size(); ++index) {
        const MenuItem& item = menu.items[index];
        if (command && item.code == command) return {&menu, index};
        if (numbered.menu == menu.id && size_t(numbered.item) == index + 1) return {&menu, index};
        if (const Place below = item.submenu ? find(*item.submenu, command) : Place(); below.menu)
            return below;
    }
    return {};
}

}  // namespace

bool UTamsorContextMenu::ITamsorContextMenu(const platform::View& view, platform::Point place, int16_t id) {
    view_ = &view;
    place_ = place;
    dashed_.clear();
    menu_.reset();
    if (const Menu* original = platform::menu(id)) menu_ = copy_of(*original, id != kTextEditorMenu);
    return menu_.has_value();
}

bool UTamsorContextMenu::ITamsorContextMenu(WindowRef window, EHPOINT place, int16_t id) {
    return window && ITamsorContextMenu(window->content(), {double(place.h), double(place.v)}, id);
}

Command UTamsorContextMenu::DoTamsorContextMenu(Command otherwise) {
    if (!menu_) return otherwise;
    Menu shown = copy_of(*menu_, false);
    for (const Command command : dashed_)
        if (const Place place = find(shown, command); place.menu)
            place.menu->items[place.index].text.insert(0, "– ");
    constexpr Command kHelp = platform::command("help");
    if (!shown.help.empty()) {
        shown.items.push_back({.line = true});
        shown.items.push_back({.code = kHelp, .text = HardGetString(kHelpItem)});
    }
    const Command chosen = platform::choose_from(shown, *view_, place_);
    if (chosen == kHelp) OpenHelpItem(shown.help);
    return chosen && chosen != kHelp ? chosen : otherwise;
}

MenuItem* UTamsorContextMenu::item(Command command) {
    const Place place = menu_ ? find(*menu_, command) : Place();
    return place.menu ? &place.menu->items[place.index] : nullptr;
}

int16_t UTamsorContextMenu::append(MenuItem item) {
    if (!menu_) return 0;
    menu_->items.push_back(std::move(item));
    return int16_t(menu_->items.size());
}

int16_t UTamsorContextMenu::AppendString(Command command, std::string_view text) {
    return append({.code = command, .text = std::string(text)});
}
int16_t UTamsorContextMenu::AppendLine() { return append({.line = true}); }

void UTamsorContextMenu::DeleteItem(Command command) {
    const Place place = menu_ ? find(*menu_, command) : Place();
    if (place.menu) place.menu->items.erase(place.menu->items.begin() + place.index);
}

void UTamsorContextMenu::SetItemEnabled(Command command, bool enabled) {
    if (MenuItem* found = item(command)) found->enabled = enabled;
}

void UTamsorContextMenu::CheckItem(Command command, bool on, CHECKMARK_TYPE mark) {
    if (MenuItem* found = item(command)) found->checked = on && mark != kDashMark;
    std::erase(dashed_, command);
    if (on && mark == kDashMark) dashed_.push_back(command);
}

std::string UTamsorContextMenu::GetItemString(Command command) {
    const MenuItem* found = item(command);
    return found ? found->text : std::string();
}

void UTamsorContextMenu::SetItemString(Command command, std::string_view text) {
    if (MenuItem* found = item(command)) found->text = text;
}
