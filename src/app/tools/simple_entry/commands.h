#pragma once

#include <cstdint>

enum KCMD_MODE : int32_t;
struct TM_KEYDOWN_DATA;
namespace platform {
struct Menu;
}

// The numbered commands of keys and menus. The tool runs each within a StSimpleAction.

// Whose keys and menu items count now: tablature has its own.
KCMD_MODE SimpleKeyMode();
// 0 when the key has none.
uint32_t SE_GetKeyDownCommand(const TM_KEYDOWN_DATA& key);
// Whether it was carried out, or at least accepted.
bool ProcessSimpleCommand(uint32_t command);
// Enables the items of the commands in the tool's menu and its submenus.
void EnableSimpleCommandItems(platform::Menu& menu);
