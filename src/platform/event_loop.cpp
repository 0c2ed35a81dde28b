#include "platform/event_loop.h"

#include <QApplication>
#include <QMouseEvent>
#include <QPointer>
#include <QThread>
#include <QTimer>
#include <QWidget>
#include <exception>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "platform/asks.h"
#include "platform/event_inside.h"
#include "platform/event_loop_inside.h"
#include "platform/refusal.h"
#include "platform/texts.h"
#include "platform/windows/busy_cursor.h"

namespace platform {

namespace {

bool ending = false;
int exit_status = 0;
int calls_made = 0;  // of posted functions, and of events that had to wait

using Condition = std::function<bool()>;
using Filter = std::function<bool(const Event&)>;

// The loop that runs. A dialog of the toolkit's own runs a loop inside ours, which is none of our filter's
// business: its level tells.
struct Loop {
    const Condition* done;
    const Filter* filter;
    int level;
    // The toolkit delivers events in batches; those behind the one that ended the loop wait here.
    std::vector<std::pair<QPointer<QObject>, std::unique_ptr<QEvent>>> later = {};
};

Loop* innermost = nullptr;
int loops_running = 0;

class LoopScope {
public:
    LoopScope(const Condition* done, const Filter& filter)
        : loop_{done, &filter, QThread::currentThread()->loopLevel()},
          outer_(std::exchange(innermost, &loop_)) {
        ++loops_running;
    }
    ~LoopScope() {
        --loops_running;
        innermost = outer_;
        for (auto& [target, event] : loop_.later) {
            ++calls_made;
            if (target) QCoreApplication::postEvent(target, event.release());
        }
    }
    LoopScope(const LoopScope&) = delete;
    LoopScope& operator=(const LoopScope&) = delete;

private:
    Loop loop_;
    Loop* outer_;
};

bool inside_our_loop() { return innermost && innermost->level == QThread::currentThread()->loopLevel(); }

}  // namespace

bool wait_for_end_of_loop(QObject& target, const QEvent& event) {
    if (!inside_our_loop() || !innermost->done || !(*innermost->done)()) return false;
    innermost->later.emplace_back(&target, event.clone());
    return true;
}

bool filter_takes(const Event& event) {
    return inside_our_loop() && *innermost->filter && (*innermost->filter)(event);
}

// What the exception at hand tells a person.
static Alert failure_alert(bool taken_back) {
    constexpr int32_t kTakenBackAlert = 29100, kNotDoneAlert = 29201;
    const int32_t number = taken_back ? kTakenBackAlert : kNotDoneAlert;
    try {
        throw;
    } catch (const Refusal& refusal) {
        return refusal.alert;
    } catch (const std::exception& error) {
        return alert(number, {std::string(error.what())});
    } catch (...) {
        return alert(number, {std::string()});
    }
}

void report_failure(bool painting) {
    const Alert failure = failure_alert(RollBackOpenEdits());
    const std::string what = failure.text + failure.explanation;
    // Painting that fails will fail again as soon as the alert is gone: that is told once.
    static std::string telling, told_of_painting;
    if (what == telling || (painting && what == told_of_painting)) return;
    telling = what;
    if (painting) told_of_painting = what;
    // From the loop, since a handler for painting must not open a window.
    post([failure] {
        show_alert(failure);
        telling.clear();
    });
}

void guarded(const std::function<void()>& call) {
    try {
        call();
    } catch (...) {
        report_failure();
    }
}

// The events that were posted before a nested loop began go first: the toolkit would let them wait until
// something new comes.
static void run_once(bool wait) {
    QCoreApplication::sendPostedEvents();
    // What was given up outside of any handler waits for a loop of the toolkit's own, which ours is not.
    if (loops_running == 1) QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    QCoreApplication::processEvents(wait ? QEventLoop::WaitForMoreEvents : QEventLoop::AllEvents);
}

bool run_until(const Condition& done, const Filter& filter) {
    const LoopScope scope(&done, filter);
    while (!ending) {
        if (done()) return true;
        run_once(false);
        if (!ending && !done()) run_once(true);
    }
    return done();
}

void run_waiting(const Filter& filter) {
    const LoopScope scope(nullptr, filter);
    if (loops_running > 1) SpinCursor();
    for (int handled = -1; handled != calls_made;) {  // what is done may ask for more
        handled = calls_made;
        bool reached = false;
        QMetaObject::invokeMethod(
            qApp, [&reached] { reached = true; }, Qt::QueuedConnection);
        while (!reached) run_once(false);
    }
}

bool track_mouse(const std::function<void(const Event&)>& moved) {
    return run_until([] { return !mouse_is_down(); },
                     [&moved](const Event& event) {
                         if (event.kind == EventKind::mouse_move || event.kind == EventKind::mouse_up)
                             moved(event);
                         return true;
                     });
}

bool in_the_middle_of_something() {
    return loops_running > 1 || QThread::currentThread()->loopLevel() > 0 ||
           QApplication::activeModalWidget() || QApplication::activePopupWidget() || mouse_is_down();
}

void quit(int status) {
    ending = true;
    exit_status = status;
    // Ends the loops of the toolkit's own dialogs.
    if (QThread::currentThread()->loopLevel() > 0) QCoreApplication::exit(status);
    wake();
}

bool quitting() { return ending; }

void forget_quit() { ending = false; }

int run_main_loop() {
    run_until([] { return false; });
    return exit_status;
}

void post(std::function<void()> call) {
    const auto counted = [call = std::move(call)] {
        ++calls_made;
        call();
    };
    if (qApp) QMetaObject::invokeMethod(qApp, counted, Qt::QueuedConnection);
}

void wake() {
    post([] {});
}

void mouse_again() {
    post([] {
        const QPointF place(mouse_place().x, mouse_place().y);
        QWidget* below = QApplication::widgetAt(place.toPoint());
        if (!below || mouse_is_down()) return;
        QMouseEvent event(QEvent::MouseMove, below->mapFromGlobal(place), place, Qt::NoButton, Qt::NoButton,
                          toolkit_modifiers(held_modifiers()));
        QApplication::sendEvent(below, &event);
    });
}

struct Timer::Inside {
    QTimer timer;
};

Timer::Timer(std::function<void()> call) : inside_(std::make_unique<Inside>()) {
    inside_->timer.setTimerType(Qt::PreciseTimer);
    QObject::connect(&inside_->timer, &QTimer::timeout, [call = std::move(call)] { call(); });
}

Timer::~Timer() = default;

void Timer::repeat(int milliseconds) {
    inside_->timer.setSingleShot(false);
    inside_->timer.start(milliseconds);
}

void Timer::once(int milliseconds) {
    inside_->timer.setSingleShot(true);
    inside_->timer.start(milliseconds);
}

void Timer::stop() { inside_->timer.stop(); }
bool Timer::running() const { return inside_->timer.isActive(); }

}  // namespace platform
