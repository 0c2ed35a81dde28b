#include "platform/application.h"

#include <QAbstractEventDispatcher>
#include <QApplication>
#include <QFontMetricsF>
#include <QScreen>
#include <QWidget>
#include <algorithm>
#include <cctype>
#include <clocale>
#include <exception>
#include <optional>
#include <vector>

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

constexpr char kScaleVariable[] = "QT_SCALE_FACTOR";

// What the desktop's own scale has to be multiplied by, so that each of our windows fits on the screen.
// Nothing gets smaller than on a desktop that doesn't scale.
double scale_that_fits() {
    constexpr double kWidth = 1280, kHeight = 720;  // room for all windows
    const QScreen* const screen = QGuiApplication::primaryScreen();
    if (!screen) return 1;
    const double fits = std::min(screen->size().width() / kWidth, screen->size().height() / kHeight);
    return std::min(std::max(fits, 1 / screen->devicePixelRatio()), 1.);
}

// Letters of the size that the desktop wants, unless buttons would lie beyond the screen's edge for it.
void limit_letters() {
    constexpr double kDigits = 140, kLines = 40;  // across our widest window and down our highest
    constexpr double kUsualSize = 10;
    const QScreen* const screen = QGuiApplication::primaryScreen();
    QFont font = QApplication::font();
    if (!screen || font.pointSizeF() <= kUsualSize) return;
    const QFontMetricsF letters(font);
    const double fits = std::min(screen->size().width() / (kDigits * letters.horizontalAdvance('0')),
                                 screen->size().height() / (kLines * letters.height()));
    if (fits >= 1) return;
    font.setPointSizeF(std::max(font.pointSizeF() * fits, kUsualSize));
    QApplication::setFont(font);
}

// Under Wayland no program places its windows: a palette that floats could be neither moved by its title nor
// docked again, and wouldn't stand where it was left. So we take the desktop's X server, if it has one and
// the person hasn't chosen.
class StPreferX11 {
public:
    StPreferX11() : ours_(!qEnvironmentVariableIsSet(kChoice) && qEnvironmentVariableIsSet("DISPLAY")) {
        if (ours_) qputenv(kChoice, "xcb;wayland");
    }
    // Programs that we start choose for themselves.
    ~StPreferX11() {
        if (ours_) qunsetenv(kChoice);
    }

private:
    static constexpr char kChoice[] = "QT_QPA_PLATFORM";
    bool ours_;
};

}  // namespace

struct Application::Inside {
    // The toolkit takes its arguments out, and reads its scale only while it starts.
    Inside(int& argc, char** argv) {
        const StPreferX11 display;
        const std::vector<char*> arguments(argv, argv + argc + 1);
        toolkit.emplace(argc, argv);
        const double scale = scale_that_fits();
        if (scale == 1 || qEnvironmentVariableIsSet(kScaleVariable)) return;
        toolkit.reset();
        argc = int(arguments.size()) - 1;
        std::ranges::copy(arguments, argv);
        qputenv(kScaleVariable, QByteArray::number(scale));
        toolkit.emplace(argc, argv);
        qunsetenv(kScaleVariable);  // other programs that we start have their own
    }

    std::optional<Toolkit> toolkit;
};

Application::Application(int& argc, char** argv) : inside_(std::make_unique<Inside>(argc, argv)) {
    QApplication::setApplicationName("Tamsor Quillet");
    // The program ends by its quit command, not when a last window goes.
    QApplication::setQuitOnLastWindowClosed(false);
    limit_letters();
    dress(*inside_->toolkit);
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
