#include "platform/application.h"

#include <signal.h>

#include <QAbstractEventDispatcher>
#include <QApplication>
#include <QScopeGuard>
#include <QSize>
#include <QWidget>
#include <algorithm>
#include <cctype>
#include <clocale>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <optional>
#include <vector>

#include "platform/event_inside.h"
#include "platform/event_loop.h"
#include "platform/event_loop_inside.h"
#include "platform/texts.h"
#include "platform/windows/busy_cursor.h"
#include "platform/windows/fit_on_screen.h"
#include "platform/windows/heard_view.h"
#include "platform/windows/input_gate_inside.h"
#include "platform/windows/look_inside.h"
#include "platform/windows/windows_inside.h"
#include "texts/10257-missing-devices.h"

namespace platform {

namespace {

// By itself: what a person drags may lie where they like.
bool may_leave_screen(const QWidget& widget, const QEvent& event) {
    if (widget.windowType() != Qt::Dialog || widget.isHidden() || event.spontaneous()) return false;
    return event.type() == QEvent::Show || event.type() == QEvent::Resize;
}

// Every event of the program passes here.
class Toolkit : public QApplication {
public:
    using QApplication::QApplication;

    // No exception may cross the toolkit's own code: each ends the event that it came from.
    bool notify(QObject* target, QEvent* event) override {
        try {
            return deliver(target, event);
        } catch (...) {
            report_failure(event->type() == QEvent::Paint);
        }
        return true;
    }

protected:
    // The session manager's last word: all questions were asked before. It counts as a signal.
    bool event(QEvent* event) override {
        return event->type() == QEvent::Quit ? ::raise(SIGTERM) == 0 : QApplication::event(event);
    }

private:
    bool deliver(QObject* target, QEvent* event) {
        if (event->type() == QEvent::ApplicationDeactivate) forget_held_keys();
        if (event->type() == QEvent::WindowBlocked || event->type() == QEvent::WindowUnblocked) forget_held();
        if (!target->isWidgetType()) return QApplication::notify(target, event);
        QWidget& widget = *static_cast<QWidget*>(target);
        if (is_input(*event) && wait_for_end_of_loop(widget, *event)) return true;
        if (repeats_forgotten_key(*event)) return true;
        if (may_leave_screen(widget, *event)) keep_on_screen(widget);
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

// What the toolkit reads from the environment while it starts. A person's own choice holds, and programs that
// we start make theirs.
class StStartChoice {
public:
    StStartChoice(const char* name, const QByteArray& choice)
        : name_(name), ours_(!qEnvironmentVariableIsSet(name)) {
        if (ours_) qputenv(name_, choice);
    }
    ~StStartChoice() {
        if (ours_) qunsetenv(name_);
    }
    StStartChoice(const StStartChoice&) = delete;
    StStartChoice& operator=(const StStartChoice&) = delete;

private:
    const char* const name_;
    const bool ours_;
};

// A toolkit that finds no display asks to install the program anew, and aborts.
void hear_start(QtMsgType type, const QMessageLogContext& context, const QString& message) {
    if (type != QtFatalMsg) {
        std::fprintf(stderr, "%s\n", qPrintable(qFormatLogMessage(type, context, message)));
        return;
    }
    std::fprintf(stderr, "%s\n", std::string(text(kNoDisplay >> 16, kNoDisplay & 0xFFFF)).c_str());
    std::_Exit(EXIT_FAILURE);
}

}  // namespace

struct Application::Inside {
    Inside(int& argc, char** argv) {
        const QtMessageHandler usual_messages = qInstallMessageHandler(hear_start);
        const auto started = qScopeGuard([usual_messages] { qInstallMessageHandler(usual_messages); });
        // Under Wayland no program places its windows: a palette that floats could be neither moved by its
        // title nor docked again, and wouldn't stand where it was left. So we take the desktop's X server, if
        // it has one.
        std::optional<StStartChoice> display;
        if (qEnvironmentVariableIsSet("DISPLAY")) display.emplace("QT_QPA_PLATFORM", "xcb;wayland");

        // Only a toolkit that runs knows the screen, and only one that starts takes a scale: so it may have
        // to start twice, each time with all arguments, of which it takes its own out.
        const std::vector<char*> arguments(argv, argv + argc + 1);
        toolkit.emplace(argc, argv);
        const double scale = scale_that_fits();
        constexpr char kScale[] = "QT_SCALE_FACTOR";
        if (scale == 1 || qEnvironmentVariableIsSet(kScale)) return;
        toolkit.reset();
        argc = int(arguments.size()) - 1;
        std::ranges::copy(arguments, argv);
        const StStartChoice smaller(kScale, QByteArray::number(scale));
        toolkit.emplace(argc, argv);
    }

    std::optional<Toolkit> toolkit;
};

Application::Application(int& argc, char** argv) : inside_(std::make_unique<Inside>(argc, argv)) {
    QApplication::setApplicationName("Tamsor Quillet");
    // The program ends by its quit command, not when a last window goes.
    QApplication::setQuitOnLastWindowClosed(false);
    limit_letters();
    dress(*inside_->toolkit);
    serve_screen_readers();
    QObject::connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::aboutToBlock,
                     [] { RestSpinCursor(); });
    // Numbers in files and texts have a decimal point, whatever the desktop speaks.
    std::setlocale(LC_NUMERIC, "C");
    // Names are compared without case, and in Turkish an I is no capital of i.
    if (std::tolower('I') != 'i') std::setlocale(LC_CTYPE, "C.UTF-8");
}

Application::~Application() = default;

int Application::run() { return run_main_loop(); }

}  // namespace platform
