#pragma once

#include <algorithm>
#include <span>
#include <vector>

namespace zuLib {

// Sound in memory: a row of linear samples for each channel; full scale is 1.
class zuAudioBuffer {
public:
    zuAudioBuffer(int frames, int channels, float rate)
        : channels_(std::max(channels, 1)),
          capacity_(std::max(frames, 0)),
          frames_(capacity_),
          rate_(rate),
          samples_(size_t(channels_) * size_t(capacity_)) {}

    int channels() const { return channels_; }
    int capacity() const { return capacity_; }
    float rate() const { return rate_; }
    // Those in use.
    int frames() const { return frames_; }
    void set_frames(int frames) { frames_ = std::clamp(frames, 0, capacity_); }

    std::span<float> operator[](int channel) {
        return {samples_.data() + start_of(channel), size_t(frames_)};
    }
    std::span<const float> operator[](int channel) const {
        return {samples_.data() + start_of(channel), size_t(frames_)};
    }
    void silence() { std::fill(samples_.begin(), samples_.end(), 0.0f); }

private:
    size_t start_of(int channel) const { return size_t(channel) * size_t(capacity_); }

    int channels_, capacity_, frames_;
    float rate_;
    std::vector<float> samples_;
};

}  // namespace zuLib
