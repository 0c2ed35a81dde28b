#pragma once

#include <cstdint>
#include <string>

struct TM_KEYDOWN_DATA;

// A key with its modifiers, and the numbered command that it stands for.
struct KCCommandShortcut {
    int32_t command = 0;  // 0: none
    int16_t key = 0;      // a platform::Key
    bool command_key = false, option = false, shift = false, control = false;

    bool operator==(const KCCommandShortcut&) const = default;

    // Without a command yet.
    static KCCommandShortcut Of(const TM_KEYDOWN_DATA& press);
    static KCCommandShortcut Of(int16_t key, uint16_t modifiers);

    bool HasKeysOf(const KCCommandShortcut& other) const;
    // As menus show it: "Ctrl+Alt+Num 8".
    std::string KeystrokeString() const;
};

// The name of a key; empty for one that has none.
std::string GetKeyString(int16_t key);
