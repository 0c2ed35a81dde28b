#include "platform/clock_thread.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>

namespace platform {

namespace {

std::atomic<int64_t> ms_held_back = 0, latest_ms = INT64_MAX;

int64_t real_ms() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

}  // namespace

int64_t monotonic_ms() { return std::min<int64_t>(real_ms() - ms_held_back, latest_ms); }

void let_clock_run_until(int64_t ms) {
    const int64_t real = real_ms();  // read first, so that the clock never goes back
    ms_held_back = real - monotonic_ms();
    latest_ms = ms;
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
        using std::chrono::milliseconds;
        if (time)
            changed.wait_until(
                lock, std::chrono::steady_clock::time_point(milliseconds(*time + ms_held_back)), called);
        else
            changed.wait(lock, called);
        // The clock may have been held back meanwhile.
        while (time && monotonic_ms() < *time && !changed.wait_for(lock, milliseconds(1), called)) {
        }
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
