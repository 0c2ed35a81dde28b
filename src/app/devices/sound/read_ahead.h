#pragma once

#include <atomic>
#include <cstdint>
#include <stop_token>
#include <thread>
#include <utility>

#include "engine/containers/audio_buffer.h"
#include "engine/containers/lockless_ring.h"

// Sound that is read on a thread of its own, so that the audio thread never waits for a disk.
class ReadAhead {
public:
    struct Frame {
        float left, right;
    };

    // read(push, stop) runs on that thread. It hands over one frame after another until push(frame) answers
    // false or a stop is asked for.
    template <class Read>
    explicit ReadAhead(Read read)
        : thread_([this, read = std::move(read)](const std::stop_token& stop) {
              read([&](Frame frame) { return push(frame, stop); }, stop);
              at_end_ = is_ready_ = true;
          }) {}

    // Whether a good second is ready to be heard, or all of a shorter sound.
    bool IsReady() const { return is_ready_; }

    // The audio thread's: fills a stereo buffer with what sounds from that frame on, which never goes back.
    // What comes too late stays silent. False when the sound ends within the buffer.
    bool Hear(zuLib::zuAudioBuffer& buffer, int64_t from);

private:
    bool push(Frame frame, const std::stop_token& stop);

    LocklessRing<Frame, 65536> ahead_;
    std::atomic<bool> is_ready_ = false, at_end_ = false;
    int64_t taken_ = 0;  // frames
    std::jthread thread_;
};
