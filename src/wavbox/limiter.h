#pragma once

#include <algorithm>
#include <cmath>
#include <span>

namespace wavbox {

// Keeps stereo sound under full scale: it ducks at once, and comes back slowly enough not to be heard.
class Limiter {
public:
    explicit Limiter(int rate) : recovery_(1 / (kRecoverySeconds * float(rate))) {}

    // Answers the peak that came in.
    float apply(std::span<float> left, std::span<float> right, float volume) {
        float peak = 0;
        for (size_t frame = 0; frame < left.size(); ++frame) {
            const float level = volume * std::max(std::abs(left[frame]), std::abs(right[frame]));
            peak = std::max(peak, level);
            gain_ += (1 - gain_) * recovery_;
            if (level * gain_ > kCeiling) gain_ = kCeiling / level;
            left[frame] *= volume * gain_;
            right[frame] *= volume * gain_;
        }
        return peak;
    }

private:
    static constexpr float kCeiling = 0.95f, kRecoverySeconds = 0.5f;

    float recovery_;
    float gain_ = 1;
};

}  // namespace wavbox
