#include "platform/application.h"

#include <signal.h>
#include <sys/socket.h>
#include <unistd.h>

#include <QAbstractEventDispatcher>
#include <QApplication>
#include <QSocketNotifier>
#include <QWidget>
#include <clocale>
#include <exception>
#include <optional>

#include "platform/busy_cursor.h"
#include "platform/event_inside.h"
#include "platform/event_loop.h"
#include "platform/event_loop_inside.h"
#include "platform/look_inside.h"
#include "platform/windows_inside.h"

namespace platform {

namespace {

constexpr int kEndingSignals[] = {SIGTERM, SIGHUP, SIGINT};

// A signal handler may do no more than write a byte; the event loop reads it at the other end.
int signal_ends[2] = {-1, -1};
bool terminated = false;

void pass_on_signal(int) {
    const char byte = 1;
    [[maybe_unused]] const ssize_t written = ::write(signal_ends[0], &byte, 1);
}

void end_by_signal() {
    char byte;
    if (::read(signal_ends[1], &byte, 1) != 1) return;
    terminated = true;
    quit(0);
}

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
        if (filter_takes(*ours)) {
            event->accept();
            return true;
        }
        if (ours->kind == EventKind::mouse_down) bring_clicked_to_front(widget);
        return QApplication::notify(target, event);
    }
};

}  // namespace

struct Application::Inside {
    Inside(int& argc, char** argv) : toolkit(argc, argv) {
        if (::socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, signal_ends) != 0) return;
        notifier = std::make_unique<QSocketNotifier>(signal_ends[1], QSocketNotifier::Read);
        QObject::connect(notifier.get(), &QSocketNotifier::activated, end_by_signal);
        struct sigaction action = {};
        action.sa_handler = pass_on_signal;
        action.sa_flags = SA_RESTART;
        for (const int number : kEndingSignals)
            if (::signal(number, SIG_IGN) != SIG_IGN)
                ::sigaction(number, &action, nullptr);  // as under nohup
    }

    ~Inside() {
        for (const int number : kEndingSignals) ::signal(number, SIG_DFL);
        notifier.reset();
        for (int& end : signal_ends) ::close(std::exchange(end, -1));
    }

    Toolkit toolkit;
    std::unique_ptr<QSocketNotifier> notifier;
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

int Application::run() {
    if (!quitting()) terminated = false;
    return run_main_loop();
}

bool Application::was_terminated() { return terminated; }

}  // namespace platform
