#include "app/shell/commands/key_state.h"

#include <cctype>

using namespace platform;

namespace {

// The keypad's codes are those of its signs, moved up by this much.
constexpr uint16_t kKeypadOffset = kKeypad0Key - '0';

bool IsOnKeypad(uint16_t key) { return key >= kKeypadClearKey && key <= kKeypadEqualsKey; }

}  // namespace

bool GetTamsorKeyState(TMXMODKEY key) {
    switch (key) {
        case TMXMODKEY_SHIFT:
            return held_modifiers() & kShift;
        case TMXMODKEY_OPTION:
            return held_modifiers() & kOption;
        case TMXMODKEY_CAPSLOCK:
            return held_modifiers() & kCapsLock;
        case TMXMODKEY_SPACE:
            return key_is_held(kSpaceKey);
        case TMXMODKEY_CONTROL:
            return held_modifiers() & kControl;
        case TMXMODKEY_COMMAND:
            return held_modifiers() & kCommand;
    }
    return false;
}

bool GetTamsorKeyState(Key key) { return key_is_held(key); }

bool TestTamsorKeyStateChar(char character) {
    const uint16_t key = std::toupper(static_cast<unsigned char>(character));
    return key_is_held(key) || (IsOnKeypad(key + kKeypadOffset) && key_is_held(key + kKeypadOffset));
}

int32_t GetVirtualKey(const Event& key) {
    if (key.key == kKeypadClearKey || key.key == kKeypadPointKey) return key.key;
    return key.character != 0 ? int32_t(key.character) : KeyCodeToVirtKey(key.key);
}

int16_t KeyCodeToVirtKey(uint16_t key) {
    if (IsOnKeypad(key)) return key - kKeypadOffset;
    return key < kKeypadOffset ? key : 0;
}

int16_t GetUnModifiedKeyDown() { return KeyCodeToVirtKey(held_key()); }
