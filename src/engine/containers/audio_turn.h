#pragma once

#include <atomic>
#include <chrono>
#include <thread>

// The right to use what an audio thread shares with others. The audio thread never waits for it: without its
// turn it is silent for a moment.
class AudioTurn {
public:
    enum Patience : bool { kNeverWaits, kWaits };

    AudioTurn(std::atomic_flag& in_use, Patience patience) : in_use_(in_use) {
        while (!(taken_ = !in_use_.test_and_set(std::memory_order_acquire)) && patience == kWaits)
            std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    ~AudioTurn() {
        if (taken_) in_use_.clear(std::memory_order_release);
    }
    AudioTurn(const AudioTurn&) = delete;
    AudioTurn& operator=(const AudioTurn&) = delete;

    explicit operator bool() const { return taken_; }

private:
    std::atomic_flag& in_use_;
    bool taken_;
};
