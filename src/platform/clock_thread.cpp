#include "platform/clock_thread.h"

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>

namespace platform {

int64_t monotonic_ms() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

struct ClockThread::Inside {
    std::mutex mutex;
    std::condition_variable changed;
    bool woken = false, ending = false;
    std::thread thread;

    void run(const Task& task) {
        for (std::optional<int64_t> next; sleep_until(next);) next = task();
    }

    // False when the thread is to end.
    bool sleep_until(std::optional<int64_t> time) {
        std::unique_lock lock(mutex);
        const auto called = [this] { return woken || ending; };
        if (time)
            changed.wait_until(lock, std::chrono::steady_clock::time_point(std::chrono::milliseconds(*time)),
                               called);
        else
            changed.wait(lock, called);
        woken = false;
        return !ending;
    }

    void raise(bool& flag) {
        const std::lock_guard lock(mutex);
        flag = true;
        changed.notify_one();
    }
};

ClockThread::ClockThread(Task task) : inside_(std::make_unique<Inside>()) {
    inside_->thread = std::thread([inside = inside_.get(), task = std::move(task)] { inside->run(task); });
}

ClockThread::~ClockThread() {
    inside_->raise(inside_->ending);
    inside_->thread.join();
}

void ClockThread::wake() { inside_->raise(inside_->woken); }

}  // namespace platform
