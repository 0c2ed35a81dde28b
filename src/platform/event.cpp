#include "platform/event.h"

#include <QApplication>
#include <QCursor>
#include <QKeyEvent>
#include <QWheelEvent>
#include <QWidget>
#include <algorithm>
#include <chrono>
#include <cmath>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/event_inside.h"

namespace platform {

namespace {

using Clock = std::chrono::steady_clock;
const Clock::time_point program_start = Clock::now();

constexpr double kClickSlack = 5;  // points that the mouse may move between the clicks of a double click

// A key held down. Its place tells which one is released: with other modifiers, it may have another code.
struct HeldKey {
    uint32_t place;
    uint16_t key;
};

// What is held, as of the latest event.
struct Held {
    std::vector<HeldKey> keys;
    uint32_t forgotten_place = 0;         // of the latest release of a key that wasn't among them
    unsigned long forgotten_release = 0;  // the display server's stamp
    uint16_t modifiers = 0;
    bool button = false;
    std::optional<Point> mouse;  // on the screen

    // The click before, to count a double one.
    const QWidget* target = nullptr;
    Point place;
    int64_t click_time = 0;
    uint8_t clicks = 0;
} held;

const Event no_event;
const Event* at_hand = &no_event;

int64_t milliseconds() {
    return std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - program_start).count();
}

// The display server's stamps have a start of their own, but tell how far apart two events really were when
// the program was busy. The smallest lag seen so far stands for none.
int64_t time_of(const QInputEvent& event) {
    static int64_t offset = INT64_MAX;
    const int64_t now = milliseconds();
    const int64_t stamp = static_cast<int64_t>(event.timestamp());
    if (stamp == 0) return now;
    if (now - stamp < offset || now - stamp > offset + 60'000) offset = now - stamp;
    return stamp + offset;
}

uint32_t to_ticks(int64_t time) { return static_cast<uint32_t>(time * 60 / 1000); }

constexpr struct {
    uint16_t ours;
    Qt::KeyboardModifier toolkit;
} kModifiers[] = {{kCommand, Qt::ControlModifier},
                  {kShift, Qt::ShiftModifier},
                  {kOption, Qt::AltModifier},
                  {kControl, Qt::MetaModifier}};

uint16_t modifiers_of(Qt::KeyboardModifiers toolkit) {
    uint16_t modifiers = kNoModifiers;
    for (const auto& key : kModifiers)
        if (toolkit & key.toolkit) modifiers |= key.ours;
    return modifiers;
}

// What a key of the main block types on a US keyboard without Shift, by its place. X11 and Wayland number
// the places from 8 on; a space stands for a key that types nothing.
uint16_t key_at_place(uint32_t place) {
    constexpr std::string_view kFrom10 = "1234567890-=  QWERTYUIOP[]  ASDFGHJKL;'` \\ZXCVBNM,./";
    if (place < 10 || place - 10 >= kFrom10.size() || kFrom10[place - 10] == ' ') return kNoKey;
    return static_cast<uint8_t>(kFrom10[place - 10]);
}

// The same for events that name no place: by the sign that was typed.
uint16_t key_of_sign(int sign) {
    constexpr std::string_view kShifted = "!@#$%^&*()_+{}|:\"<>?~";
    constexpr std::string_view kPlain = "1234567890-=[]\\;',./`";
    if (sign <= ' ' || sign > '~') return kNoKey;
    const size_t at = kShifted.find(static_cast<char>(sign));
    return static_cast<uint16_t>(at == std::string_view::npos ? sign : kPlain[at]);
}

struct NamedKey {
    int toolkit;
    uint16_t key;
};

constexpr NamedKey kNamedKeys[] = {
    {Qt::Key_Home, kHomeKey},     {Qt::Key_Enter, kEnterKey},
    {Qt::Key_End, kEndKey},       {Qt::Key_Tab, kTabKey},
    {Qt::Key_Backtab, kTabKey},   {Qt::Key_Backspace, kBackspaceKey},
    {Qt::Key_PageUp, kPageUpKey}, {Qt::Key_PageDown, kPageDownKey},
    {Qt::Key_Return, kReturnKey}, {Qt::Key_Left, kLeftKey},
    {Qt::Key_Right, kRightKey},   {Qt::Key_Escape, kEscapeKey},
    {Qt::Key_Up, kUpKey},         {Qt::Key_Down, kDownKey},
    {Qt::Key_Space, kSpaceKey},   {Qt::Key_F1, kF1Key},
    {Qt::Key_F2, kF2Key},         {Qt::Key_F3, kF3Key},
    {Qt::Key_F4, kF4Key},         {Qt::Key_F5, kF5Key},
    {Qt::Key_F6, kF6Key},         {Qt::Key_F7, kF7Key},
    {Qt::Key_F8, kF8Key},         {Qt::Key_F9, kF9Key},
    {Qt::Key_F10, kF10Key},       {Qt::Key_F11, kF11Key},
    {Qt::Key_F12, kF12Key},       {Qt::Key_F13, kF13Key},
    {Qt::Key_F14, kF14Key},       {Qt::Key_F15, kF15Key},
    {Qt::Key_Delete, kDeleteKey}, {Qt::Key_Clear, kKeypadClearKey},
};

uint16_t keypad_key(int toolkit) {
    if (toolkit >= Qt::Key_0 && toolkit <= Qt::Key_9)
        return static_cast<uint16_t>(kKeypad0Key + toolkit - Qt::Key_0);
    switch (toolkit) {
        case Qt::Key_Asterisk:
            return kKeypadTimesKey;
        case Qt::Key_Plus:
            return kKeypadPlusKey;
        case Qt::Key_Minus:
            return kKeypadMinusKey;
        case Qt::Key_Period:
        case Qt::Key_Comma:
            return kKeypadPointKey;
        case Qt::Key_Slash:
            return kKeypadDivideKey;
        case Qt::Key_Equal:
            return kKeypadEqualsKey;
        default:
            return kNoKey;
    }
}

// With Num Lock off the keypad would move the caret and delete.
int as_with_num_lock(const QKeyEvent& event) {
    constexpr int kInsteadOfDigits[] = {Qt::Key_Insert, Qt::Key_End,   Qt::Key_Down,  Qt::Key_PageDown,
                                        Qt::Key_Left,   Qt::Key_Clear, Qt::Key_Right, Qt::Key_Home,
                                        Qt::Key_Up,     Qt::Key_PageUp};
    if (!(event.modifiers() & Qt::KeypadModifier) || !event.nativeScanCode()) return event.key();
    if (event.key() == Qt::Key_Delete) return Qt::Key_Period;
    const int* found = std::ranges::find(kInsteadOfDigits, event.key());
    return found == std::end(kInsteadOfDigits) ? event.key() : Qt::Key_0 + int(found - kInsteadOfDigits);
}

// Menus name signs and digits, and keyboards have them in other places, some with Shift. Such a key counts as
// the one that types the same on a US keyboard, with Shift if that one needs it.
void go_by_what_is_typed(const QKeyEvent& toolkit, Event& event) {
    constexpr std::string_view kPlain = "-=[]\\;,./`", kShifted = "_+{}|:<>?~";
    constexpr uint16_t kAllThree = kCommand | kOption | kShift;
    const int typed = toolkit.key();
    const uint16_t in_place = key_at_place(toolkit.nativeScanCode());
    const bool on_digit = in_place >= '0' && in_place <= '9';
    if (!toolkit.nativeScanCode() || toolkit.modifiers() & Qt::KeypadModifier) return;
    if (on_digit && (event.modifiers & kAllThree) == kAllThree) return;

    const auto count_as = [&event](int key, bool shift) {
        event.key = uint16_t(key);
        event.modifiers = (event.modifiers & ~kShift) | (shift ? kShift : 0);
    };
    const auto is_among = [typed](std::string_view signs) {
        return typed <= '~' && signs.find(char(typed)) != signs.npos;
    };
    if (is_among(kPlain))
        count_as(typed, false);
    else if (is_among(kShifted))
        count_as(key_of_sign(typed), !(typed == '+' && event.command()));
    else if (on_digit && !event.command() && !event.option())
        count_as(in_place, typed != in_place);
}

uint16_t key_of(const QKeyEvent& event) {
    const int toolkit = as_with_num_lock(event);
    for (const NamedKey& named : kNamedKeys)
        if (named.toolkit == toolkit) return named.key;
    if (event.modifiers() & Qt::KeypadModifier)
        if (const uint16_t key = keypad_key(toolkit)) return key;
    const bool letter = toolkit >= Qt::Key_A && toolkit <= Qt::Key_Z;
    const bool digit = toolkit >= Qt::Key_0 && toolkit <= Qt::Key_9;
    if (letter || digit) return static_cast<uint16_t>(toolkit);
    if (const uint16_t key = key_at_place(event.nativeScanCode())) return key;
    return key_of_sign(toolkit);
}

char32_t character_of(const QKeyEvent& event, uint16_t key) {
    if (key != kNoKey && (key < kSpaceKey || key == kDeleteKey)) return key;
    if (as_with_num_lock(event) != event.key()) return char32_t(as_with_num_lock(event));
    const std::u32string typed = event.text().toStdU32String();
    if (!typed.empty() && typed.front() >= ' ' && typed.front() != kDeleteKey) return typed.front();
    // With Ctrl held, a letter types a control character, which nobody wants.
    if (key >= 'A' && key <= 'Z') return event.modifiers() & Qt::ShiftModifier ? key : key + ('a' - 'A');
    return key > kSpaceKey && key < kDeleteKey ? key : 0;
}

void note_caps_lock(const QKeyEvent& event) {
    if (event.key() == Qt::Key_CapsLock && event.type() == QEvent::KeyPress) held.modifiers ^= kCapsLock;
    const QString text = event.text();
    if (text.size() != 1 || text[0].toUpper() == text[0].toLower()) return;
    const bool shifted = event.modifiers() & Qt::ShiftModifier;
    held.modifiers &= ~kCapsLock;
    if (text[0].isUpper() != shifted) held.modifiers |= kCapsLock;
}

bool modifier_key(int toolkit) {
    return (toolkit >= Qt::Key_Shift && toolkit <= Qt::Key_ScrollLock) || toolkit == Qt::Key_AltGr ||
           toolkit == Qt::Key_Super_L || toolkit == Qt::Key_Super_R;
}

// Events that name no place are told apart by their keys.
uint32_t place_of(const QKeyEvent& event, uint16_t key) {
    return event.nativeScanCode() ? event.nativeScanCode() : key;
}

std::optional<Event> note_key(const QKeyEvent& toolkit) {
    note_caps_lock(toolkit);
    const bool down = toolkit.type() == QEvent::KeyPress;
    if (!down && toolkit.isAutoRepeat()) return {};
    Event event;
    event.kind = !down                    ? EventKind::key_up
                 : toolkit.isAutoRepeat() ? EventKind::key_repeat
                                          : EventKind::key_down;
    event.modifiers = held.modifiers;
    if (!modifier_key(toolkit.key())) event.key = key_of(toolkit);
    go_by_what_is_typed(toolkit, event);
    event.character = character_of(toolkit, event.key);

    const uint32_t place = place_of(toolkit, event.key);
    const auto released =
        std::erase_if(held.keys, [place](const HeldKey& key) { return key.place == place; });
    if (event.key != kNoKey && down) held.keys.push_back({place, event.key});
    if (!down && !released) {
        held.forgotten_place = place;
        held.forgotten_release = toolkit.timestamp();
    }

    if (event.key == kBackspaceKey && event.shift()) {
        event.key = kKeypadClearKey;
        event.modifiers &= ~kShift;
    }
    return event;
}

void count_click(Event& event, const QWidget& target, int64_t time) {
    const bool near = std::abs(event.point.x - held.place.x) <= kClickSlack &&
                      std::abs(event.point.y - held.place.y) <= kClickSlack;
    const bool again =
        held.target == &target && near && time - held.click_time <= QApplication::doubleClickInterval();
    held.clicks = again && held.clicks < 255 ? held.clicks + 1 : 1;
    held.target = &target;
    held.place = event.point;
    held.click_time = time;
}

std::optional<Event> note_mouse(const QWidget& target, const QMouseEvent& toolkit, int64_t time) {
    const bool moves = toolkit.type() == QEvent::MouseMove;
    const bool right = toolkit.button() == Qt::RightButton || (moves && toolkit.buttons() & Qt::RightButton);
    const bool middle =
        toolkit.button() == Qt::MiddleButton || (moves && toolkit.buttons() & Qt::MiddleButton);
    if (!moves && !right && !middle && toolkit.button() != Qt::LeftButton) return {};
    Event event;
    event.point = {toolkit.position().x(), toolkit.position().y()};
    if (moves) {
        event.kind = EventKind::mouse_move;
    } else if (toolkit.type() == QEvent::MouseButtonRelease) {
        event.kind = EventKind::mouse_up;
        held.button = false;
    } else {
        event.kind = EventKind::mouse_down;
        held.button = true;
        count_click(event, target, time);
    }
    event.modifiers = held.modifiers | (right ? kControl : 0) | (middle ? kOption : 0);
    event.clicks = held.button || !moves ? held.clicks : 0;
    return event;
}

Event note_wheel(const QWheelEvent& toolkit) {
    constexpr double kNotch = 120;
    Event event;
    event.kind = EventKind::wheel;
    event.point = {toolkit.position().x(), toolkit.position().y()};
    event.modifiers = held.modifiers;
    event.wheel_right = -toolkit.angleDelta().x() / kNotch;
    event.wheel_down = -toolkit.angleDelta().y() / kNotch;
    return event;
}

bool is_key(const QEvent& event) {
    return event.type() == QEvent::KeyPress || event.type() == QEvent::KeyRelease;
}

bool is_mouse(const QEvent& event) {
    return event.type() == QEvent::MouseButtonPress || event.type() == QEvent::MouseButtonDblClick ||
           event.type() == QEvent::MouseButtonRelease || event.type() == QEvent::MouseMove;
}

}  // namespace

bool is_input(const QEvent& event) {
    return is_key(event) || is_mouse(event) || event.type() == QEvent::Wheel;
}

Qt::KeyboardModifiers toolkit_modifiers(uint16_t modifiers) {
    Qt::KeyboardModifiers toolkit;
    for (const auto& key : kModifiers)
        if (modifiers & key.ours) toolkit |= key.toolkit;
    return toolkit;
}

std::optional<Event> note_event(const QWidget& target, const QEvent& toolkit) {
    if (!is_input(toolkit)) return {};
    const auto& input = static_cast<const QInputEvent&>(toolkit);
    const int64_t time = time_of(input);
    Qt::KeyboardModifiers modifiers = input.modifiers();
    if (is_key(toolkit)) {
        // A key event knows better: pressing Shift already counts.
        modifiers = static_cast<const QKeyEvent&>(toolkit).modifiers();
        note_caps_lock(static_cast<const QKeyEvent&>(toolkit));
    }
    held.modifiers = (held.modifiers & kCapsLock) | modifiers_of(modifiers);

    std::optional<Event> event;
    if (is_key(toolkit))
        event = note_key(static_cast<const QKeyEvent&>(toolkit));
    else if (is_mouse(toolkit))
        event = note_mouse(target, static_cast<const QMouseEvent&>(toolkit), time);
    else
        event = note_wheel(static_cast<const QWheelEvent&>(toolkit));
    if (!event) return {};

    event->time = to_ticks(time);
    event->button = held.button;
    if (is_key(toolkit)) {
        const QPointF point = target.mapFromGlobal(QPointF(mouse_place().x, mouse_place().y));
        event->point = {point.x(), point.y()};
        event->screen = mouse_place();
    } else {
        const QPointF screen = target.mapToGlobal(QPointF(event->point.x, event->point.y));
        held.mouse = event->screen = {screen.x(), screen.y()};
    }
    return event;
}

bool repeats_forgotten_key(const QEvent& toolkit) {
    if (toolkit.type() != QEvent::KeyPress) return false;
    const auto& event = static_cast<const QKeyEvent&>(toolkit);
    const uint16_t key = key_of(event);
    const uint32_t place = place_of(event, key);
    // On a busy machine the toolkit takes a repeat for a release and a press, with the same time.
    const bool repeats = event.isAutoRepeat() || (event.timestamp() && place == held.forgotten_place &&
                                                  event.timestamp() == held.forgotten_release);
    return repeats && key != kNoKey && std::ranges::count(held.keys, place, &HeldKey::place) == 0;
}

void forget_held_keys() {
    held.keys.clear();
    held.modifiers &= kCapsLock;
}
void forget_held() {
    forget_held_keys();
    held.button = false;
}
void forget_last_click() { held.target = nullptr; }

const Event& event_at_hand() { return *at_hand; }
EventAtHand::EventAtHand(const Event& event) : before_(std::exchange(at_hand, &event)) {}
EventAtHand::~EventAtHand() { at_hand = before_; }

uint32_t ticks() { return to_ticks(milliseconds()); }

uint32_t double_click_ticks() { return to_ticks(QApplication::doubleClickInterval()); }

uint16_t held_modifiers() { return held.modifiers; }
bool mouse_is_down() { return held.button; }
bool key_is_held(uint16_t key) { return std::ranges::count(held.keys, key, &HeldKey::key) != 0; }
uint16_t held_key() { return held.keys.empty() ? uint16_t{kNoKey} : held.keys.front().key; }

Point mouse_place() {
    if (held.mouse) return *held.mouse;
    const QPoint place = QCursor::pos();
    return {double(place.x()), double(place.y())};
}

Event peek_event() {
    Event event;
    event.time = ticks();
    event.point = event.screen = mouse_place();
    event.modifiers = held.modifiers;
    event.button = held.button;
    return event;
}

}  // namespace platform
