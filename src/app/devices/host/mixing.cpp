#include "app/devices/host/mixing.h"

#include <algorithm>

namespace {

void scale(std::span<float> samples, float gain) {
    for (float& sample : samples) sample *= gain;
}

}  // namespace

int AdditiveMix(zuLib::zuAudioBuffer& to, const zuLib::zuAudioBuffer& from, int to_offset, int from_offset,
                int frames, bool repeat_last_channel) {
    frames = std::max(std::min({frames, to.frames() - to_offset, from.frames() - from_offset}), 0);
    const int channels = repeat_last_channel ? to.channels() : std::min(to.channels(), from.channels());
    for (int channel = 0; frames && channel < channels; ++channel) {
        const std::span<const float> source = from[std::min(channel, from.channels() - 1)];
        float* sum = &to[channel][size_t(to_offset)];
        for (const float sample : source.subspan(size_t(from_offset), size_t(frames))) *sum++ += sample;
    }
    return frames;
}

void VolumeBehavior::ApplyVolumeToBuffer(zuLib::zuAudioBuffer& buffer) const {
    const float both = volume_ * secondary_volume_;  // about as loud as a person hears it
    if (both == 1) return;
    for (int channel = 0; channel < buffer.channels(); ++channel) scale(buffer[channel], both * both * both);
}

void PanBehavior::ApplyPanToBuffer(zuLib::zuAudioBuffer& buffer) const {
    const float pan = pan_;
    if (pan == 0 || buffer.channels() < 2) return;
    const std::span<float> left = buffer[0], right = buffer[1];
    if (mode_ == PanMode::kSpread) {
        scale(left, 1 - pan);
        return scale(right, 1 + pan);
    }
    const auto [near, far] = pan > 0 ? std::pair(right, left) : std::pair(left, right);
    const float amount = std::abs(pan);
    if (mode_ == PanMode::kCrossFeed)
        for (size_t frame = 0; frame < near.size(); ++frame) near[frame] += amount * far[frame];
    scale(far, 1 - amount);
}
