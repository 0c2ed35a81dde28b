#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>

namespace platform {

// Whole ms on a clock that never jumps.
int64_t monotonic_ms();
// Tests hold it back: it goes on from where it is, but only to this moment.
void let_clock_run_until(int64_t ms);

// A thread for work that must be done on time, however busy the event loop is. It reaches the main thread
// only by `post`.
class ClockThread {
public:
    // The task answers the monotonic_ms at which it wants to run next; nothing: not before a wake().
    using Task = std::function<std::optional<int64_t>()>;

    explicit ClockThread(Task task);
    // Waits for the task to return.
    ~ClockThread();
    ClockThread(const ClockThread&) = delete;
    ClockThread& operator=(const ClockThread&) = delete;

    // The task runs at once, or once more if it is running. From any thread.
    void wake();

private:
    struct Inside;
    std::unique_ptr<Inside> inside_;
};

}  // namespace platform
