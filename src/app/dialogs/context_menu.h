#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "app/dialogs/handle.h"
#include "engine/records/points.h"
#include "platform/windows/menus.h"

enum CHECKMARK_TYPE : int16_t { kCheckMark = 0, kDashMark = 1 };

// The menu for one contextual click: a copy of a menu of resources/menus, changed as the moment asks and then
// shown. Items are named by their commands; one that no item has is ignored.
//
//     UTamsorContextMenu menu;
//     menu.ITamsorContextMenu(view, event.point, 18010);
//     menu.DisableItem(command("dele"));
//     const Command chosen = menu.DoTamsorContextMenu();
class UTamsorContextMenu {
public:
    using Command = platform::Command;
    static constexpr Command kNothingChosen = -1;

    // False when there is no such menu. The place is within the view, or within the window's content.
    bool ITamsorContextMenu(const platform::View& view, platform::Point place, int16_t menu);
    bool ITamsorContextMenu(WindowRef window, EHPOINT place, int16_t menu);

    Command DoTamsorContextMenu(Command otherwise = kNothingChosen);

    platform::Menu* GetPopupMenu() { return menu_ ? &*menu_ : nullptr; }

    // Answer the number of the new item, from 1.
    int16_t AppendString(Command command, std::string_view text);
    int16_t AppendLine();
    void DeleteItem(Command command);

    void SetItemEnabled(Command command, bool enabled);
    void EnableItem(Command command) { SetItemEnabled(command, true); }
    void DisableItem(Command command) { SetItemEnabled(command, false); }
    // A dash says that it holds for some of what is selected.
    void CheckItem(Command command, bool on, CHECKMARK_TYPE mark = kCheckMark);
    std::string GetItemString(Command command);
    void SetItemString(Command command, std::string_view text);

private:
    platform::MenuItem* item(Command command);
    int16_t append(platform::MenuItem item);

    const platform::View* view_ = nullptr;
    platform::Point place_;
    std::optional<platform::Menu> menu_;
    std::vector<Command> dashed_;
};
