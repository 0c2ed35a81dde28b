#include "platform/event.h"

#include <gmock/gmock.h>

#include <QApplication>
#include <QKeyEvent>
#include <QWidget>

#include "platform/event_inside.h"

using namespace platform;

namespace {

struct Press {
    const char* what;
    int toolkit;
    Qt::KeyboardModifiers modifiers;
    uint32_t place;  // X11 key code
    const char* text;
    uint16_t key;
    char32_t character;
    uint16_t held;
};

// One row for each rule that turns a key of the desktop into ours.
const Press kPresses[] = {
    {"a letter", Qt::Key_G, {}, 42, "g", 'G', 'g', 0},
    {"a letter with Ctrl", Qt::Key_G, Qt::ControlModifier, 42, "\x07", 'G', 'g', kCommand},
    {"a letter with Alt", Qt::Key_C, Qt::AltModifier, 54, "c", 'C', 'c', kOption},
    {"a digit with Shift", Qt::Key_At, Qt::ShiftModifier, 11, "@", '2', '@', kShift},
    {"a digit where it needs Shift", Qt::Key_2, Qt::ShiftModifier, 11, "2", '2', '2', 0},
    {"the same key without", Qt::Key_Eacute, {}, 11, "é", '2', U'é', kShift},
    {"German =", Qt::Key_Equal, Qt::ShiftModifier, 19, "=", '=', '=', 0},
    {"German -", Qt::Key_Minus, {}, 61, "-", '-', '-', 0},
    {"German +", Qt::Key_Plus, {}, 35, "+", '=', '+', kShift},
    {"German Ctrl++", Qt::Key_Plus, Qt::ControlModifier, 35, "+", '=', '+', kCommand},
    {"German Shift+6", Qt::Key_Ampersand, Qt::ShiftModifier, 15, "&", '6', '&', kShift},
    {"a German whole note", Qt::Key_Slash, Qt::ControlModifier | Qt::AltModifier | Qt::ShiftModifier, 16, "/",
     '7', '/', kCommand | kOption | kShift},
    {"keypad 5 without Num Lock", Qt::Key_Clear, Qt::KeypadModifier, 84, "", 565, '5', 0},
    {"the keypad's point without", Qt::Key_Delete, Qt::KeypadModifier, 91, "\x7F", kKeypadPointKey, '.', 0},
    {"Z of a German keyboard", Qt::Key_Z, {}, 29, "z", 'Z', 'z', 0},
    {"a Russian letter", 0x0424, {}, 38, "ф", 'A', U'ф', 0},
    {"a keypad digit", Qt::Key_7, Qt::KeypadModifier, 79, "7", 567, '7', 0},
    {"a keypad comma", Qt::Key_Comma, Qt::KeypadModifier, 91, ",", kKeypadPointKey, ',', 0},
    {"an arrow", Qt::Key_Left, {}, 113, "", kLeftKey, 28, 0},
    {"Enter", Qt::Key_Enter, Qt::KeypadModifier, 104, "\r", kEnterKey, 3, 0},
    {"Shift+Backspace", Qt::Key_Backspace, Qt::ShiftModifier, 22, "\b", kKeypadClearKey, 8, 0},
    {"F5", Qt::Key_F5, {}, 71, "", 608, 0, 0},
    {"Shift, not yet down in what the display says", Qt::Key_Shift, {}, 50, "", 0, 0, kShift},
};

TEST(Event, KeysHaveOneCodeOnEveryKeyboard) {
    QWidget widget;
    for (const Press& press : kPresses) {
        const QKeyEvent down(QEvent::KeyPress, press.toolkit, press.modifiers, press.place, 0, 0, press.text);
        const std::optional<Event> event = note_event(widget, down);
        ASSERT_TRUE(event) << press.what;
        EXPECT_EQ(event->key, press.key) << press.what;
        EXPECT_EQ(event->character, press.character) << press.what;
        EXPECT_EQ(event->modifiers, press.held) << press.what;
        note_event(widget, QKeyEvent(QEvent::KeyRelease, press.toolkit, {}, press.place, 0, 0, press.text));
        EXPECT_EQ(held_key(), kNoKey) << press.what;
    }
}

TEST(Event, AKeyThatWentDownBeforeADialogClosedRepeatsNowhere) {
    QWidget widget;
    constexpr uint32_t kPlace = 36;
    unsigned long time = 1000;
    const auto repeats_forgotten = [&](QEvent::Type type, bool is_marked) {
        QKeyEvent event(type, Qt::Key_Return, {}, kPlace, 0, 0, "\r", is_marked);
        event.setTimestamp(time);
        const bool forgotten = repeats_forgotten_key(event);
        if (!forgotten) note_event(widget, event);
        return forgotten;
    };
    EXPECT_FALSE(repeats_forgotten(QEvent::KeyPress, false));
    EXPECT_FALSE(repeats_forgotten(QEvent::KeyPress, true));
    forget_held();
    for (const bool is_marked : {true, false, true}) {
        time += 40;
        repeats_forgotten(QEvent::KeyRelease, is_marked);
        EXPECT_TRUE(repeats_forgotten(QEvent::KeyPress, is_marked));
    }
    repeats_forgotten(QEvent::KeyRelease, false);
    time += 40;
    EXPECT_FALSE(repeats_forgotten(QEvent::KeyPress, false));
    repeats_forgotten(QEvent::KeyRelease, false);
}

}  // namespace
