#pragma once

#include <memory>
#include <vector>

#include "app/devices/host/mixing.h"
#include "app/devices/sound/bundle.h"
#include "app/devices/sound/read_ahead.h"

// Audio files that play along with the music, each from a moment of its own on.
class AudioFileSchema final : public VolumeBehavior {
public:
    static constexpr int kMostFrames = 4096;  // of a buffer

    class AudioFileClip final : public VolumeBehavior {
    public:
        // `start` and `frames` count at the output's rate, from the schema's start on.
        AudioFileClip(std::unique_ptr<ReadAhead> file, int16_t staff, int64_t start, int64_t frames)
            : staff(staff), file_(std::move(file)), start_(start), end_(start + frames) {}

        void ReadNextSamples(zuLib::zuAudioBuffer& mix);

        const int16_t staff;  // the audio track's
        PanBehavior pan;
        std::atomic<bool> enabled = true, audible = true;  // audible: the track is neither mute nor left out

    private:
        std::unique_ptr<ReadAhead> file_;
        const int64_t start_, end_;
        int64_t clock_ = 0;  // frames until now
        zuLib::zuAudioBuffer sound_{kMostFrames, 2, kSoundRate};
    };
    using Clips = std::vector<std::shared_ptr<AudioFileClip>>;

    // The main thread's.
    void SetClips(Clips clips);
    const Clips& clips() const { return clips_; }
    void Run(bool run) { running_ = run; }
    bool IsRunning() const { return running_; }

    // The audio thread's: adds what all clips sound like now.
    void ReadNextSamples(zuLib::zuAudioBuffer& output);

    PanBehavior pan;

private:
    std::atomic<bool> running_ = false;
    std::atomic_flag in_use_;  // whoever has set it may use the clips
    Clips clips_;
    zuLib::zuAudioBuffer mix_{kMostFrames, 2, kSoundRate};
};
