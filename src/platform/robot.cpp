#include "platform/robot.h"

#include <QtTest/qtestspontaneevent.h>
#include <QApplication>
#include <QKeyEvent>
#include <QMenu>
#include <QMenuBar>
#include <QMimeData>
#include <QPointer>
#include <QWheelEvent>
#include <algorithm>
#include <chrono>

#include "platform/controls/control_inside.h"
#include "platform/controls/form.h"
#include "platform/event.h"
#include "platform/event_inside.h"
#include "platform/event_loop.h"
#include "platform/windows/main_window_inside.h"
#include "platform/windows/view_inside.h"
#include "platform/windows/windows.h"

// The toolkit's own tests use it too: Alt and a letter reach an item before any widget sees the key.
QT_BEGIN_NAMESPACE
Q_GUI_EXPORT bool qt_sendShortcutOverrideEvent(QObject* target, ulong time, int key,
                                               Qt::KeyboardModifiers modifiers, const QString& text = {},
                                               bool repeats = false, ushort count = 1);
QT_END_NAMESPACE

namespace platform::robot {

namespace {

// A person can't reach what lies behind a modal window.
bool reachable(const QWidget& widget) {
    const QWidget* modal = QApplication::activeModalWidget();
    return !modal || modal == widget.window();
}

// The widget that the button was pressed on: until it is up, it gets all movements.
QPointer<QWidget> pressed;

// As the display would stamp an event now.
quint64 time_stamp() {
    const auto now = std::chrono::steady_clock::now().time_since_epoch();
    return quint64(std::chrono::duration_cast<std::chrono::milliseconds>(now).count());
}

void mouse(const View& view, QEvent::Type type, Point place, uint16_t modifiers, quint64 stamp = 0) {
    post([widget = QPointer(widget_of(view)), type, place, modifiers, stamp] {
        if (!widget || !reachable(*widget)) {
            pressed = nullptr;  // the press may have opened a dialog
            return;
        }
        const QPointF in_view(place.x, place.y);
        const bool moves = type == QEvent::MouseMove;
        const bool held = moves ? mouse_is_down() : type != QEvent::MouseButtonRelease;
        QPointer<QWidget> target = pressed;
        if (!target) target = widget->childAt(in_view.toPoint());
        if (!target) target = widget;
        pressed = held ? target : nullptr;
        const QPointF local = target->mapFrom(widget->window(), widget->mapTo(widget->window(), in_view));
        QMouseEvent event(type, local, widget->mapToGlobal(in_view), moves ? Qt::NoButton : Qt::LeftButton,
                          held ? Qt::LeftButton : Qt::NoButton, toolkit_modifiers(modifiers));
        event.setTimestamp(stamp);
        QSpontaneKeyEvent::setSpontaneous(&event);  // as if from the display: a click gives the focus
        qApp->notify(target, &event);
    });
}

// The clicks of a double one follow quickly, however long the program takes over the first.
void click_at(quint64 stamp, const View& view, Point place, uint16_t modifiers, int clicks) {
    post(forget_last_click);
    for (int i = 0; i < clicks; ++i) {
        const auto press = i % 2 == 0 ? QEvent::MouseButtonPress : QEvent::MouseButtonDblClick;
        mouse(view, press, place, modifiers, stamp);
        mouse(view, QEvent::MouseButtonRelease, place, modifiers, stamp);
    }
}

QWidget* key_target() {
    if (QWidget* popup = QApplication::activePopupWidget())
        return popup->focusWidget() ? popup->focusWidget() : popup;
    if (QWidget* modal = QApplication::activeModalWidget())
        return modal->focusWidget() ? modal->focusWidget() : modal;
    if (QWidget* focused = QApplication::focusWidget()) return focused;
    if (const Window* window = active_window()) {
        // The display may not have told yet that this window has the keys.
        QWidget* content = widget_of(window->content());
        QWidget* inside = content->window()->focusWidget();
        const bool in_palette = std::ranges::any_of(windows(), [inside](const Window* other) {
            return inside && other->is_palette() && widget_of(other->content())->isAncestorOf(inside);
        });
        return inside && (in_palette || content->isAncestorOf(inside)) ? inside : content;
    }
    return MainWindow::the() ? &MainWindow::the()->inside().window : nullptr;
}

int toolkit_key(uint16_t key) {
    constexpr uint16_t kFunctionKeys[] = {kF1Key, kF2Key,  kF3Key,  kF4Key,  kF5Key,  kF6Key,  kF7Key, kF8Key,
                                          kF9Key, kF10Key, kF11Key, kF12Key, kF13Key, kF14Key, kF15Key};
    for (int i = 0; i < std::ssize(kFunctionKeys); ++i)
        if (key == kFunctionKeys[i]) return Qt::Key_F1 + i;
    switch (key) {
        case kHomeKey:
            return Qt::Key_Home;
        case kEnterKey:
            return Qt::Key_Enter;
        case kEndKey:
            return Qt::Key_End;
        case kBackspaceKey:
            return Qt::Key_Backspace;
        case kTabKey:
            return Qt::Key_Tab;
        case kPageUpKey:
            return Qt::Key_PageUp;
        case kPageDownKey:
            return Qt::Key_PageDown;
        case kReturnKey:
            return Qt::Key_Return;
        case kEscapeKey:
            return Qt::Key_Escape;
        case kLeftKey:
            return Qt::Key_Left;
        case kRightKey:
            return Qt::Key_Right;
        case kUpKey:
            return Qt::Key_Up;
        case kDownKey:
            return Qt::Key_Down;
        case kDeleteKey:
            return Qt::Key_Delete;
        case kKeypadClearKey:
            return Qt::Key_Clear;
        default:
            return key;
    }
}

void send_key(uint16_t key, uint16_t modifiers, const QString& text) {
    post([=] {
        // A short press, however long the program takes over it.
        const quint64 stamp = time_stamp();
        for (const auto type : {QEvent::KeyPress, QEvent::KeyRelease}) {
            QWidget* target = key_target();
            if (!target) return;
            const bool keypad = key > 512 && key < 600 && key != kKeypadClearKey;
            const int code = keypad ? key - 512 : toolkit_key(key);
            // The modifiers are let go first, so that none stays held for whatever comes next.
            const auto held = toolkit_modifiers(type == QEvent::KeyPress ? modifiers : 0) |
                              (keypad ? Qt::KeypadModifier : Qt::NoModifier);
            const bool may_be_shortcut = type == QEvent::KeyPress && !QApplication::activePopupWidget();
            if (may_be_shortcut && qt_sendShortcutOverrideEvent(target, 0, code, held, text)) return;
            QKeyEvent event(type, code, held, text);
            event.setTimestamp(stamp);
            QApplication::sendEvent(target, &event);
        }
        forget_held_keys();  // the modifiers go up too
    });
}

void send_text(std::string_view unfinished, std::string_view finished) {
    post([unfinished = std::string(unfinished), finished = std::string(finished)] {
        QWidget* target = key_target();
        if (!target || !target->testAttribute(Qt::WA_InputMethodEnabled)) return;
        QInputMethodEvent event(QString::fromStdString(unfinished), {});
        event.setCommitString(QString::fromStdString(finished));
        QApplication::sendEvent(target, &event);
    });
}

// Looks through submenus too; each is filled when it is about to show.
QAction* find(QMenu& menu, int32_t command) {
    emit menu.aboutToShow();
    for (QAction* action : menu.actions()) {
        if (QAction* below = action->menu() ? find(*action->menu(), command) : nullptr) return below;
        if (!action->menu() && action->data().toInt() == command)
            return action->isEnabled() ? action : nullptr;
    }
    return nullptr;
}

}  // namespace

void click(const View& view, Point place, uint16_t modifiers, int clicks) {
    click_at(time_stamp(), view, place, modifiers, clicks);
}

void click(const Control& item, uint16_t modifiers, int clicks) {
    // The words of a box or a radio button can be pressed, the empty place behind them can't.
    constexpr double kIntoBox = 8;
    const Rect bounds = item.bounds();
    const double x = bounds.left + std::min(kIntoBox, bounds.width() / 2);
    click(item.form(), {x, (bounds.top + bounds.bottom) / 2}, modifiers, clicks);
}

void drag(const View& view, Point from, Point to, uint16_t modifiers) {
    constexpr int kSteps = 4;
    press(view, from, modifiers);
    for (int i = 1; i <= kSteps; ++i)
        move(view, {from.x + (to.x - from.x) * i / kSteps, from.y + (to.y - from.y) * i / kSteps}, modifiers);
    release(view, to, modifiers);
}

void press(const View& view, Point place, uint16_t modifiers) {
    post(forget_last_click);
    mouse(view, QEvent::MouseButtonPress, place, modifiers);
}

void click_and_press(const View& view, Point place) {
    const quint64 stamp = time_stamp();
    click_at(stamp, view, place, 0, 1);
    mouse(view, QEvent::MouseButtonDblClick, place, 0, stamp);
}

void release(const View& view, Point place, uint16_t modifiers) {
    mouse(view, QEvent::MouseButtonRelease, place, modifiers);
}

void move(const View& view, Point to, uint16_t modifiers) { mouse(view, QEvent::MouseMove, to, modifiers); }

void wheel(const View& view, Point place, double down, uint16_t modifiers) {
    post([widget = QPointer(widget_of(view)), place, down, modifiers] {
        if (!widget || !reachable(*widget)) return;
        const QPointF local(place.x, place.y);
        QWheelEvent event(local, widget->mapToGlobal(local), {}, {0, qRound(-120 * down)}, Qt::NoButton,
                          toolkit_modifiers(modifiers), Qt::NoScrollPhase, false);
        QApplication::sendEvent(widget, &event);
    });
}

void drop_color(const Control& item, Color color) {
    post([widget = item.inside().widget, color] {
        if (!widget || !reachable(*widget)) return;
        QMimeData data;
        data.setColorData(QColor(color.red, color.green, color.blue));
        QDragEnterEvent enter(widget->rect().center(), Qt::CopyAction, &data, Qt::LeftButton, {});
        QDropEvent drop(enter.position(), Qt::CopyAction, &data, Qt::LeftButton, {});
        if (QApplication::sendEvent(widget, &enter) && enter.isAccepted())
            QApplication::sendEvent(widget, &drop);
    });
}

void press_key(uint16_t key, uint16_t modifiers) {
    const bool types = key >= kSpaceKey && key < kDeleteKey && !(modifiers & (kCommand | kOption | kControl));
    const QChar sign = modifiers & kShift ? QChar(key) : QChar(key).toLower();
    send_key(key, modifiers, types ? QString(sign) : QString());
}

void type(std::u32string_view text) {
    for (const char32_t character : text) {
        const QString typed = QString::fromUcs4(&character, 1);
        const bool capital = typed.toLower() != typed;
        send_key(character < 128 ? uint16_t(typed.toUpper()[0].unicode()) : 0, capital ? kShift : 0, typed);
    }
}

void compose(std::string_view text) { send_text(text, {}); }
void commit(std::string_view text) { send_text({}, text); }

void choose_command(int32_t command) {
    post([command] {
        if (auto* open = qobject_cast<QMenu*>(QApplication::activePopupWidget())) {
            QAction* action = find(*open, command);
            if (action) open->setActiveAction(action);
            if (action) action->trigger();
            open->close();
            return;
        }
        for (QAction* title : MainWindow::the()->inside().window.menuBar()->actions()) {
            QAction* action = title->isEnabled() ? find(*title->menu(), command) : nullptr;
            if (action) return action->trigger();
        }
    });
}

void close_menu() {
    post([] {
        if (QWidget* open = QApplication::activePopupWidget()) open->close();
    });
}

}  // namespace platform::robot
