#pragma once

#include <cstdint>

#include "platform/geometry.h"

namespace platform {

enum class EventKind : uint8_t {
    none,  // nothing happened: only the time, the mouse and the modifiers as they are now
    mouse_down,
    mouse_up,
    mouse_move,
    mouse_leave,
    wheel,
    pinch,  // two fingers on a touchpad or a screen
    key_down,
    key_repeat,
    key_up,
};

// The modifier bits of an event. Which keys they are: Command is Ctrl, Option is Alt, Control is
// the Windows key. A right click is a click with Control.
enum Modifiers : uint16_t {
    kNoModifiers = 0,
    kCommand = 0x0100,
    kShift = 0x0200,
    kCapsLock = 0x0400,
    kOption = 0x0800,
    kControl = 0x1000,
};

// Key codes. Letters are their capital, digits and the other signs of the main block the ASCII code of
// what the key types without Shift; the keypad and the function keys start at 512.
enum Key : uint16_t {
    kNoKey = 0,
    kHomeKey = 1,
    kEnterKey = 3,  // of the keypad
    kEndKey = 4,
    kBackspaceKey = 8,
    kTabKey = 9,
    kPageUpKey = 11,
    kPageDownKey = 12,
    kReturnKey = 13,
    kEscapeKey = 27,
    kLeftKey = 28,
    kRightKey = 29,
    kUpKey = 30,
    kDownKey = 31,
    kSpaceKey = 32,
    kDeleteKey = 127,

    kKeypadClearKey = 539,  // Shift+Backspace stands in for it
    kKeypadTimesKey = 554,
    kKeypadPlusKey = 555,
    kKeypadMinusKey = 557,
    kKeypadPointKey = 558,
    kKeypadDivideKey = 559,
    kKeypad0Key = 560,  // to 569 for 9
    kKeypadEqualsKey = 573,

    kF1Key = 634,
    kF2Key = 632,
    kF3Key = 611,
    kF4Key = 630,
    kF5Key = 608,
    kF6Key = 609,
    kF7Key = 610,
    kF8Key = 612,
    kF9Key = 613,
    kF10Key = 621,
    kF11Key = 615,
    kF12Key = 623,
    kF13Key = 617,
    kF14Key = 619,
    kF15Key = 625,
};

struct Event {
    EventKind kind = EventKind::none;
    uint32_t time = 0;  // ticks, 1/60 s
    Point point;        // in the view that gets the event
    Point screen;       // the same place on the screen
    uint16_t modifiers = 0;

    uint16_t key = kNoKey;
    char32_t character = 0;  // what the key types; for keys that type nothing their code below 128, or 0

    uint8_t clicks = 0;      // 1, 2 for a double click, 3 ...
    bool button = false;     // the mouse button is down
    double wheel_right = 0;  // notches of the wheel, positive: towards the right and the end
    double wheel_down = 0;
    double zoom = 1;  // of a pinch: what is in sight grows by this factor

    bool command() const { return modifiers & kCommand; }
    bool shift() const { return modifiers & kShift; }
    bool option() const { return modifiers & kOption; }
    bool control() const { return modifiers & kControl; }
};

// Time since the program started, in 1/60 s.
uint32_t ticks();
// How quickly a second click must follow, in the same unit.
uint32_t double_click_ticks();

// What is held down as of the latest event.
uint16_t held_modifiers();
bool mouse_is_down();
bool key_is_held(uint16_t key);
uint16_t held_key();  // the first held key that is no modifier; kNoKey when there is none

// Where the mouse is, on the screen.
Point mouse_place();

// An event of kind `none` for this moment.
Event peek_event();

}  // namespace platform

// 60 a second.
inline uint32_t TickCount() { return platform::ticks(); }
