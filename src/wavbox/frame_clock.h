#pragma once

#include <algorithm>
#include <chrono>
#include <cstdint>

namespace wavbox {

// The bundle's clock, in ms.
inline double moment_now() {
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now().time_since_epoch())
        .count();
}
inline uint32_t time_of(double moment) { return uint32_t(int64_t(moment)); }

// Gives the frames of a stream evenly spaced moments, though a sound server asks for them in bursts. The
// moments follow the earliest calls, so that no frame is fetched before its moment and every message has come
// by then.
class FrameClock {
public:
    explicit FrameClock(int rate) : ms_per_frame_(1000.0 / rate) {}

    void restart() { running_ = false; }

    // The moment of the first of these frames, which are asked for now.
    double advance(int frames, double now) {
        if (!running_) next_ = watched_since_ = now, least_lag_ = 0, running_ = true;
        next_ = std::min(next_, now);
        least_lag_ = std::min(least_lag_, now - next_);
        if (now - watched_since_ >= kWatchMs) {
            // The stream broke off for a while; or the card's crystal is slower than ours.
            next_ += least_lag_ > kBreakMs ? least_lag_ : std::min(least_lag_, kMostDriftMs);
            watched_since_ = now, least_lag_ = now - next_;
        }
        const double moment = next_;
        next_ += frames * ms_per_frame_;
        return moment;
    }

private:
    static constexpr double kWatchMs = 250, kBreakMs = 5, kMostDriftMs = 0.05;

    double ms_per_frame_;
    bool running_ = false;
    double next_ = 0, watched_since_ = 0, least_lag_ = 0;
};

}  // namespace wavbox
