#include "platform/application.h"

#include <signal.h>
#include <sys/socket.h>
#include <unistd.h>

#include <QApplication>
#include <QSocketNotifier>
#include <clocale>

namespace platform {

namespace {

// A signal handler may do no more than write a byte; the event loop reads it at the other end.
int signal_ends[2] = {-1, -1};

void pass_on_signal(int) {
    const char byte = 1;
    [[maybe_unused]] const ssize_t written = ::write(signal_ends[0], &byte, 1);
}

}  // namespace

struct Application::Inside {
    Inside(int& argc, char** argv) : toolkit(argc, argv) {
        if (::socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, signal_ends) != 0) return;
        notifier = std::make_unique<QSocketNotifier>(signal_ends[1], QSocketNotifier::Read);
        QObject::connect(notifier.get(), &QSocketNotifier::activated, [] { QApplication::exit(0); });
        struct sigaction action = {};
        action.sa_handler = pass_on_signal;
        ::sigaction(SIGTERM, &action, nullptr);
    }

    ~Inside() {
        ::signal(SIGTERM, SIG_DFL);
        notifier.reset();
        for (int& end : signal_ends) ::close(std::exchange(end, -1));
    }

    QApplication toolkit;
    std::unique_ptr<QSocketNotifier> notifier;
};

Application::Application(int& argc, char** argv) : inside_(std::make_unique<Inside>(argc, argv)) {
    QApplication::setApplicationName("Tamsor Quillet");
    // Numbers in files and texts have a decimal point, whatever the desktop speaks.
    std::setlocale(LC_NUMERIC, "C");
}

Application::~Application() = default;

int Application::run() { return QApplication::exec(); }

}  // namespace platform
