#include "platform/sudden_ends.h"

#include <glib.h>
#include <signal.h>
#include <sys/socket.h>
#include <unistd.h>

#include <QCoreApplication>
#include <QSocketNotifier>
#include <QThread>
#include <algorithm>
#include <cstdlib>
#include <optional>
#include <span>
#include <string_view>
#include <utility>

#include "platform/event_loop.h"

// Of Xlib, whose own header takes common words such as None and Status for macros.
extern "C" {
using XErrorAct = int (*)(struct _XDisplay*);
XErrorAct XSetIOErrorHandler(XErrorAct);
}

namespace platform {

namespace {

constexpr int kEndingSignals[] = {SIGTERM, SIGHUP, SIGINT};

// A signal handler may do no more than write a byte; the event loop reads it at the other end.
int signal_ends[2] = {-1, -1};

void pass_on_signal(int) {
    const char byte = 1;
    [[maybe_unused]] const ssize_t written = ::write(signal_ends[0], &byte, 1);
}

// One that is ignored, as under nohup, stays so.
void handle_ending_signals(void (*handler)(int)) {
    struct sigaction action = {};
    action.sa_handler = handler;
    action.sa_flags = SA_RESTART;
    for (const int number : kEndingSignals)
        if (::signal(number, SIG_IGN) != SIG_IGN) ::sigaction(number, &action, nullptr);
}

// The toolkit tells nobody of a lost display: it calls exit(). That destroys the objects of its thread first,
// while all static ones are still whole. Those must not be destroyed at all: windows would crash.
struct ExitWatch {
    ~ExitWatch() { end(); }
    void end() {
        if (!last_act) return;
        last_act();
        std::_Exit(EXIT_FAILURE);
    }
    std::function<void()> last_act;
};
thread_local ExitWatch exit_watch;

void end_from_any_thread() {
    if (!qApp) return;
    const bool is_ours = QThread::currentThread() == qApp->thread();
    QMetaObject::invokeMethod(
        qApp, [] { exit_watch.end(); }, is_ours ? Qt::DirectConnection : Qt::BlockingQueuedConnection);
}

// Libraries that a desktop's theme brings have X connections of their own, and end the process without any
// exit() when these are lost. The last handler that is set is the one that is called.
XErrorAct usual_x_error = nullptr;

int hear_x_error(_XDisplay* display) {
    end_from_any_thread();
    return usual_x_error ? usual_x_error(display) : 0;
}

// When a Wayland display is lost, the toolkit ends the process without any exit(), from whichever of its
// threads notices first. It only warns just before.
QtMessageHandler usual_messages = nullptr;

void hear_last_words(QtMsgType type, const QMessageLogContext& context, const QString& message) {
    usual_messages(type, context, message);
    if (message.startsWith("The Wayland connection ")) end_from_any_thread();
}

// GTK, which some desktops' themes bring, has a Wayland connection of its own. It ends the process in the
// same way, behind one of these messages.
constexpr std::string_view kLastWordsOfGtk[] = {
    "Lost connection to Wayland", "dispatching to Wayland display", "Error reading events from display",
    "Error flushing display"};

GLogWriterOutput hear_gtk(GLogLevelFlags level, const GLogField* fields, gsize count, gpointer) {
    const GLogWriterOutput written = g_log_writer_default(level, fields, count, nullptr);
    std::string_view speaker, message;
    for (const GLogField& field : std::span(fields, count)) {
        if (field.length >= 0) continue;  // no text
        if (std::string_view(field.key) == "GLIB_DOMAIN") speaker = static_cast<const char*>(field.value);
        if (std::string_view(field.key) == "MESSAGE") message = static_cast<const char*>(field.value);
    }
    const auto is_said = [message](std::string_view words) { return message.find(words) != message.npos; };
    if (speaker == "Gdk" && std::ranges::any_of(kLastWordsOfGtk, is_said)) end_from_any_thread();
    return written;
}

void listen_to_gtk() {
    static bool listens = false;  // GLib takes a writer once
    if (!std::exchange(listens, true)) g_log_set_writer_func(hear_gtk, nullptr, nullptr);
}

}  // namespace

struct SuddenEnds::Inside {
    std::optional<QSocketNotifier> notifier;
    bool signalled = false;
};

SuddenEnds::SuddenEnds(std::function<void()> last_act) : inside_(std::make_unique<Inside>()) {
    exit_watch.last_act = std::move(last_act);
    usual_messages = qInstallMessageHandler(hear_last_words);
    usual_x_error = XSetIOErrorHandler(hear_x_error);
    listen_to_gtk();
    if (::socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, signal_ends) != 0) return;
    inside_->notifier.emplace(signal_ends[1], QSocketNotifier::Read);
    QObject::connect(&*inside_->notifier, &QSocketNotifier::activated, [this] {
        char byte;
        if (::read(signal_ends[1], &byte, 1) != 1) return;
        inside_->signalled = true;
        quit(0);
    });
    handle_ending_signals(pass_on_signal);
}

SuddenEnds::~SuddenEnds() {
    qInstallMessageHandler(usual_messages);
    XSetIOErrorHandler(usual_x_error);
    exit_watch.last_act = nullptr;
    handle_ending_signals(SIG_DFL);
    inside_->notifier.reset();
    for (int& end : signal_ends) ::close(std::exchange(end, -1));
}

bool SuddenEnds::signalled() const { return inside_->signalled; }

}  // namespace platform
