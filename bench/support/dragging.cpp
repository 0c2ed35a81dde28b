#include "support/dragging.h"

#include <chrono>

#include "platform/event_loop.h"
#include "platform/robot.h"
#include "platform/windows/view.h"

// The drag holds the event loop, so a timer moves the mouse each time the step before is painted.
double bench::time_of_drag_step(platform::View& view, platform::Point from) {
    constexpr int kSteps = 40;
    int step = 0;
    platform::Timer mouse([&] {
        view.paint_now();
        const platform::Point to{from.x + step + 1, from.y - step - 1};
        ++step <= kSteps ? platform::robot::move(view, to) : platform::robot::release(view, to);
        if (step <= kSteps) mouse.once(0);
    });
    const auto start = std::chrono::steady_clock::now();
    platform::robot::press(view, from);
    mouse.once(0);
    platform::run_waiting();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count() /
           kSteps;
}
