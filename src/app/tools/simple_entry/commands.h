#pragma once

#include <cstdint>

enum KCMD_MODE : int32_t;
struct TM_KEYDOWN_DATA;
namespace platform {
struct Menu;
}

// The numbered commands of keys and menus. The tool runs each within a StSimpleAction.

inline constexpr uint32_t kSelectAllNotesCommand = 10060, kEscapeCommand = 10061;

// Whose keys and menu items count now: tablature has its own.
KCMD_MODE SimpleKeyMode();
// 0 when the key has none.
uint32_t SE_GetKeyDownCommand(const TM_KEYDOWN_DATA& key);
// Whether it was carried out, or at least accepted.
bool ProcessSimpleCommand(uint32_t command, bool from_key);
// Enables the items of the commands in the tool's menu and its submenus.
void EnableSimpleCommandItems(platform::Menu& menu);

// The current layer is another one now: caret and selection follow.
void ChangeCaretLayer(int16_t layer_before);
