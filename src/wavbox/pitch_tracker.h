#pragma once

#include <array>
#include <atomic>
#include <span>

#include "engine/containers/lockless_ring.h"
#include "engine/utility/audio_bundle.h"

namespace wavbox {

// Hears one voice or instrument and tells its notes.
class PitchTracker {
public:
    struct Heard {
        uint32_t time;
        Message message;
    };

    explicit PitchTracker(int rate) : rate_(rate) {}

    // The audio thread. The samples end at `moment`.
    void listen(std::span<const float> samples, double moment);
    // Ends the sounding note, once the audio thread has gone.
    void finish(double moment);

    LocklessRing<Heard, 1024> heard;
    std::atomic<int32_t> level = 0;  // 0 to 127
    std::atomic<int32_t> volume = kUnitGain, pitch_of_a = 440;
    std::atomic<bool> hears_voice = false, sends_bends = false;

private:
    static constexpr int kWindow = 2048, kHop = 512;
    static constexpr int kNoKey = -1;

    void read_window(double moment);
    double period() const;
    int key_of(double pitch) const;
    void change_note(int key, double moment);
    void bend(double semitones, double moment);

    int rate_;
    std::array<float, kWindow> window_{};
    int filled_ = 0;

    int sounding_ = kNoKey;
    int candidate_ = kNoKey, equal_readings_ = 0;
    double candidate_since_ = 0;
    float loudness_ = 0,
          softest_ = 0;  // root mean square: of this window; the least since the note was loudest
    int bend_ = 0;
};

}  // namespace wavbox
