#include "platform/application.h"

#include <QAbstractEventDispatcher>
#include <QApplication>
#include <QWidget>
#include <clocale>
#include <exception>
#include <optional>

#include "platform/event_inside.h"
#include "platform/event_loop.h"
#include "platform/event_loop_inside.h"
#include "platform/windows/busy_cursor.h"
#include "platform/windows/input_gate_inside.h"
#include "platform/windows/look_inside.h"
#include "platform/windows/windows_inside.h"

namespace platform {

namespace {

// Every event of the program passes here.
class Toolkit : public QApplication {
public:
    using QApplication::QApplication;

    // No exception may cross the toolkit's own code: each ends the event that it came from.
    bool notify(QObject* target, QEvent* event) override {
        try {
            return deliver(target, event);
        } catch (const std::exception& error) {
            report_failure(error.what(), event->type() == QEvent::Paint);
        } catch (...) {
            report_failure({}, event->type() == QEvent::Paint);
        }
        return true;
    }

private:
    bool deliver(QObject* target, QEvent* event) {
        if (event->type() == QEvent::ApplicationDeactivate) forget_held_keys();
        if (!target->isWidgetType()) return QApplication::notify(target, event);
        QWidget& widget = *static_cast<QWidget*>(target);
        if (is_input(*event) && wait_for_end_of_loop(widget, *event)) return true;
        const std::optional<Event> ours = note_event(widget, *event);
        if (!ours) return QApplication::notify(target, event);
        const EventAtHand scope(*ours);
        if (filter_takes(*ours) || gate_keeps(widget, *ours) || focus_next_pane(*ours)) {
            event->accept();
            return true;
        }
        if (ours->kind == EventKind::mouse_down && bring_clicked_to_front(widget)) {
            forget_last_click();
            event->accept();
            return true;
        }
        return QApplication::notify(target, event);
    }
};

}  // namespace

struct Application::Inside {
    Inside(int& argc, char** argv) : toolkit(argc, argv) {}
    Toolkit toolkit;
};

Application::Application(int& argc, char** argv) : inside_(std::make_unique<Inside>(argc, argv)) {
    QApplication::setApplicationName("Tamsor Quillet");
    // The program ends by its quit command, not when a last window goes.
    QApplication::setQuitOnLastWindowClosed(false);
    dress(inside_->toolkit);
    QObject::connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::aboutToBlock,
                     [] { RestSpinCursor(); });
    // Numbers in files and texts have a decimal point, whatever the desktop speaks.
    std::setlocale(LC_NUMERIC, "C");
}

Application::~Application() = default;

int Application::run() { return run_main_loop(); }

}  // namespace platform
