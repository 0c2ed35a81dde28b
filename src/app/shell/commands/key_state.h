#pragma once

#include <cstdint>

#include "platform/event.h"

// Which keys are held, as of the latest event, and what keys mean to the tools.

enum TMXMODKEY : int32_t {
    TMXMODKEY_SHIFT = 1,
    TMXMODKEY_OPTION = 2,
    TMXMODKEY_CAPSLOCK = 3,
    TMXMODKEY_SPACE = 4,
    TMXMODKEY_CONTROL = 6,
    TMXMODKEY_COMMAND = 7,
};

bool GetTamsorKeyState(TMXMODKEY key);
bool GetTamsorKeyState(platform::Key key);
// Whether a key with this letter, digit or sign on it is held, in the main block or on the keypad.
bool TestTamsorKeyStateChar(char character);

// What the key of the event types; for the keypad's Clear and decimal point their platform::Key.
int32_t GetVirtualKey(const platform::Event& key);
// What a key types without a modifier, letters as capitals; 0 for function keys.
int16_t KeyCodeToVirtKey(uint16_t key);
// The same for the first held key that is no modifier; 0 when there is none.
int16_t GetUnModifiedKeyDown();
