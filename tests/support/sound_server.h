#pragma once

#include <sys/types.h>

#include <chrono>
#include <mutex>
#include <optional>
#include <span>
#include <string>
#include <thread>
#include <vector>

namespace support {

inline constexpr int kRecordingRate = 44100;

// A sound server that only this process knows, for as long as this lives. Its one output leads nowhere, and
// its one input hears that output.
class SoundServer {
public:
    SoundServer();  // throws when it doesn't start
    ~SoundServer();
    SoundServer(const SoundServer&) = delete;
    SoundServer& operator=(const SoundServer&) = delete;

    // As by a crash; and again at the same address.
    void kill();
    void start();

    // Hands over some seconds of mono sound in one piece, so that they have no break. Returns at their end.
    void play(std::span<const float> samples);

private:
    std::string folder_;
    pid_t process_ = 0;
};

// What that output plays from now on, in mono. Whenever a busy machine keeps the player waiting, the server
// fills the break with zeros, and the sound then goes on where it was.
class Recording {
public:
    Recording();
    ~Recording();
    Recording(const Recording&) = delete;
    Recording& operator=(const Recording&) = delete;

    struct Sound {
        std::vector<float> samples;  // none: nothing was heard
        std::chrono::steady_clock::time_point arrived = {};
    };
    // Waits for the next sound, and answers so much from its start on, with its breaks.
    Sound next_sound(int ms, int patience_ms = 10000);
    // The MIDI key that has the pitch of the same without breaks; 0 when there is not so much to hear. A busy
    // machine also loses some of the sound, which bends the pitch: two stretches in a row must agree.
    int next_key(int ms);
    // Waits until all has died away, and forgets it. False when it doesn't; breaking off is no dying away.
    bool falls_silent();

private:
    void read_from(int pipe);

    pid_t process_ = 0;
    std::mutex mutex_;
    std::vector<float> samples_;
    std::optional<size_t> onset_;
    std::vector<float> unbroken_;  // from the onset on
    std::chrono::steady_clock::time_point arrived_;
    size_t fading_ = 0;  // how many faint samples must still come before it is silent
    std::thread reader_;
};

float peak_of(std::span<const float> samples);
// The strongest frequency between 100 and 2000 Hz.
double pitch_of(std::span<const float> samples);

}  // namespace support
