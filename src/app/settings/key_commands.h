#pragma once

#include <cstdint>
#include <vector>

#include "app/settings/shortcut.h"

// Each has its own commands and its own keys.
enum KCMD_MODE : int32_t {
    kSystemKeys = 0,
    kSelectionToolKeys = 1,
    kSimpleEntryKeys = 2,
    kTablatureKeys = 3,  // simple entry on a tablature staff
};
inline constexpr int kKeyModes = 4;

// A numbered command as resources/keymaps describes it.
struct KeyCommand {
    int32_t command = 0;
    int32_t name = 0;                          // the id of a text
    int32_t menu_code = 0, context_code = 0;   // 0: it has no such item
    std::vector<KCCommandShortcut> keys = {};  // by default
};

const std::vector<KeyCommand>& KeyCommandsOf(KCMD_MODE mode);

// The command of an item of the tool's menus; 0 when there is none.
int32_t GetTmxCommandFromMenuID(int32_t menu_code, KCMD_MODE mode);
