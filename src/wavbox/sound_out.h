#pragma once

#include <atomic>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <string>
#include <thread>

#include "engine/containers/audio_buffer.h"
#include "engine/utility/audio_bundle.h"
#include "wavbox/audio_stream.h"
#include "wavbox/frame_clock.h"
#include "wavbox/limiter.h"

namespace wavbox {

// Plays a source. A keeper thread opens, rests, wakes and closes the device, so that no caller waits for a
// sound server, silence costs nothing, and a server that comes back is found again.
class SoundOut {
public:
    SoundOut(SoundSource& source, int rate);
    ~SoundOut();

    // Empty: the system's default.
    void set_device(const std::string& name);
    // On opens the device ahead of the first sound. Off closes it when the sound has died away.
    void set_on(bool on);
    // The source has something to say.
    void wake();

private:
    struct Wishes {
        bool on = true, ending = false;
        bool woken = false, woken_while_on = false;  // since the keeper last looked
        std::string device;
    };

    void keep();
    Wishes wait_for_wishes();
    void follow(const Wishes& wishes);
    void play(const std::string& device);
    void close();
    void fill(float* samples, int frames);

    SoundSource& source_;

    std::mutex mutex_;
    std::condition_variable changed_;
    Wishes wishes_;

    // The keeper's.
    std::unique_ptr<AudioStream> stream_;
    std::string device_;
    bool running_ = false;
    double on_until_ = 0, no_retry_before_ = 0;

    // The audio thread's.
    zuLib::zuAudioBuffer block_;
    Limiter limiter_;
    FrameClock clock_;
    std::atomic<bool> restarted_ = false;
    std::atomic<double> last_sound_ = 0, last_filled_ = 0;

    std::thread keeper_;
};

}  // namespace wavbox
