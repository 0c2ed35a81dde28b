#pragma once

#include <atomic>
#include <cstdint>

#include "engine/containers/audio_buffer.h"

// What is done to sound on its way out. The audio thread applies what the main thread sets.

// Adds so many frames of a source, or as many as both have. A destination with more channels than the source
// gets the source's last one there too, if wanted. Answers how many frames that were.
int AdditiveMix(zuLib::zuAudioBuffer& to, const zuLib::zuAudioBuffer& from, int to_offset, int from_offset,
                int frames, bool repeat_last_channel);

class VolumeBehavior {
public:
    // 0 is silence, 1 leaves the sound as it is.
    void SetVolume(float volume) { volume_ = volume; }
    void SetSecondaryVolume(float volume) { secondary_volume_ = volume; }
    float GetVolume() const { return volume_; }

    void ApplyVolumeToBuffer(zuLib::zuAudioBuffer& buffer) const;

private:
    std::atomic<float> volume_ = 1, secondary_volume_ = 1;
};

enum class PanMode : uint8_t { kBalance, kCrossFeed, kSpread };

class PanBehavior {
public:
    // -1 is full left, 1 full right.
    void SetPan(float pan) { pan_ = pan; }
    float GetPan() const { return pan_; }
    void SetPanMode(PanMode mode) { mode_ = mode; }

    void ApplyPanToBuffer(zuLib::zuAudioBuffer& buffer) const;

private:
    std::atomic<float> pan_ = 0;
    std::atomic<PanMode> mode_ = PanMode::kBalance;
};
