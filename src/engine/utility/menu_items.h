#pragma once

#include <cstdint>

#include "platform/windows/menus.h"

// Change the items of a command: in one menu and its submenus the first, without a menu all in the menu bar.
// Answer the menu of the last item changed; null when there was none.
platform::Menu* MenuCheck(platform::Menu* menu, platform::Command command, bool check);
platform::Menu* MenuEnable(platform::Menu* menu, platform::Command command, bool enable);
platform::Menu* SetEMenuItemText(platform::Menu* menu, platform::Command command, int32_t text);

// A whole menu of the menu bar.
void MenuEnableSelf(int16_t menu, bool enable);
