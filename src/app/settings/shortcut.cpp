#include "app/settings/shortcut.h"

#include <algorithm>
#include <tuple>

#include "app/shell/tool_messages.h"
#include "engine/utility/texts/texts.h"
#include "texts/10252-modifier-keys.h"
#include "texts/10253-keys.h"

using namespace platform;

namespace {

// In the order of their names.
// clang-format off
constexpr int16_t kNamedKeys[] = {
    kUpKey, kDownKey, kLeftKey, kRightKey, kReturnKey, kTabKey, kBackspaceKey, kEndKey, kHomeKey, kPageUpKey,
    kPageDownKey, kKeypad0Key, kKeypad0Key + 1, kKeypad0Key + 2, kKeypad0Key + 3, kKeypad0Key + 4,
    kKeypad0Key + 5, kKeypad0Key + 6, kKeypad0Key + 7, kKeypad0Key + 8, kKeypad0Key + 9, kKeypadTimesKey,
    kKeypadMinusKey, kKeypadDivideKey, kKeypadPlusKey, kKeypadPointKey, kKeypadEqualsKey, kEnterKey, kF1Key,
    kF2Key, kF3Key, kF4Key, kF5Key, kF6Key, kF7Key, kF8Key, kF9Key, kF10Key, kF11Key, kF12Key, kF13Key, kF14Key,
    kF15Key, kKeypadClearKey, kDeleteKey, kSpaceKey};
// clang-format on

}  // namespace

KCCommandShortcut KCCommandShortcut::Of(const TM_KEYDOWN_DATA& press) {
    return Of(press.event.key, press.event.modifiers);
}

KCCommandShortcut KCCommandShortcut::Of(int16_t key, uint16_t modifiers) {
    return {.key = key,
            .command_key = (modifiers & kCommand) != 0,
            .option = (modifiers & kOption) != 0,
            .shift = (modifiers & kShift) != 0,
            .control = (modifiers & kControl) != 0};
}

bool KCCommandShortcut::HasKeysOf(const KCCommandShortcut& other) const {
    return std::tie(key, command_key, option, shift, control) ==
           std::tie(other.key, other.command_key, other.option, other.shift, other.control);
}

std::string KCCommandShortcut::KeystrokeString() const {
    std::string text;
    if (command_key) text += HardGetString(kCtrlKeyName);
    if (option) text += HardGetString(kAltKeyName);
    if (shift) text += HardGetString(kShiftKeyName);
    if (control) text += HardGetString(kWinKeyName);
    return text + GetKeyString(key);
}

std::string GetKeyString(int16_t key) {
    const int16_t* named = std::ranges::find(kNamedKeys, key);
    if (named != std::end(kNamedKeys)) return HardGetString(kFirstKeyName + int32_t(named - kNamedKeys));
    return key > kSpaceKey && key < kDeleteKey ? std::string(1, char(key)) : "";
}
