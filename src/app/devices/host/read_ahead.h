#pragma once

#include <atomic>
#include <memory>
#include <thread>

#include "app/devices/sound/bundle.h"
#include "engine/containers/audio_buffer.h"
#include "engine/containers/lockless_ring.h"
#include "platform/files/files.h"

// An audio file that is read on a thread of its own, so that the audio thread never waits for a disk.
class ReadAhead {
public:
    // Null when it is no audio file.
    static std::unique_ptr<ReadAhead> Open(const FSSpec& path);
    ~ReadAhead();

    // The audio thread's: fills the buffer with what comes next, at the output's rate. What the disk has not
    // yet delivered stays silent, and is left out later.
    void Read(zuLib::zuAudioBuffer& buffer);
    // Whether a good second is ready to be read, or all of a shorter file.
    bool IsReady() const { return ready_; }

private:
    struct Frame {
        float left, right;
    };

    ReadAhead() = default;
    void Fetch(const std::stop_token& stop);
    bool Push(Frame frame, const std::stop_token& stop);

    Brightplay::WAVBOX hold_;
    const Brightplay::WAVBOX::SoundFunctions* sound_ = nullptr;
    void* file_ = nullptr;
    wavbox::AudioFileFormat format_;

    LocklessRing<Frame, 65536> ahead_;
    std::atomic<bool> ready_ = false, at_end_ = false;
    int missed_ = 0;  // frames that came too late to be heard
    std::jthread thread_;
};
