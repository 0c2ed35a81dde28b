#include "app/devices/movie/movie_sound.h"

#include <array>
#include <chrono>
#include <cmath>
#include <span>
#include <thread>
#include <utility>

#include "app/devices/sound/soft_synth.h"
#include "engine/containers/audio_buffer.h"
#include "engine/containers/audio_turn.h"
#include "engine/containers/lockless_ring.h"

class MovieSound::ReadAhead {
public:
    ReadAhead(const platform::MovieFile& movie, int32_t from)
        : thread_([this, task = movie.sound_from(from, kSoundRate)](const std::stop_token& stop) {
              platform::ChildOutput sound(task, stop);
              for (std::array<Frame, 256> block; sound.read(std::as_writable_bytes(std::span(block)));)
                  for (const Frame& frame : block)
                      if (!push(frame, stop)) return;
              at_end_ = true;
          }) {}

    // Adds what sounds from that frame on, which never goes back. False behind its end.
    bool mix(zuLib::zuAudioBuffer& buffer, int64_t from, float volume) {
        for (int i = 0; i < buffer.frames(); ++i) {
            while (ahead_.front() && taken_ < from + i) ahead_.pop(), ++taken_;
            const bool is_all = at_end_;  // asked first: the last frames come before it is
            const Frame* frame = ahead_.front();
            if (!frame) return !is_all;
            if (taken_ > from + i) continue;
            buffer[0][size_t(i)] += frame->left * volume, buffer[1][size_t(i)] += frame->right * volume;
        }
        return true;
    }

private:
    struct Frame {
        float left, right;
    };

    bool push(const Frame& frame, const std::stop_token& stop) {
        constexpr std::chrono::milliseconds kUntilThereIsRoom{50};
        for (; !ahead_.push(frame); std::this_thread::sleep_for(kUntilThereIsRoom))
            if (stop.stop_requested()) return false;
        return true;
    }

    LocklessRing<Frame, 65536> ahead_;
    int64_t taken_ = 0;
    std::atomic<bool> at_end_ = false;
    std::jthread thread_;
};

MovieSound::MovieSound() : sound_(hold_.InitializeSound()) {}

MovieSound::~MovieSound() {
    if (output_) sound_->CloseSoundOut(output_);
}

void MovieSound::Open(const platform::MovieFile& movie, int32_t from) {
    Close();
    if (!movie.has_sound || !sound_) return;
    auto stream = std::make_unique<ReadAhead>(movie, from);
    {
        const AudioTurn turn(in_use_, AudioTurn::kWaits);
        stream_ = std::move(stream);
    }
    if (!output_) output_ = sound_->OpenSoundOut(this, kSoundRate, gSoftSynthSettings.outputName.c_str());
}

void MovieSound::Close() {
    std::unique_ptr<ReadAhead> closing;  // after the turn
    const AudioTurn turn(in_use_, AudioTurn::kWaits);
    plays_ = false;
    closing.swap(stream_);
}

// It is late by as much as the synthesizer.
void MovieSound::Play(int64_t since) {
    {
        const AudioTurn turn(in_use_, AudioTurn::kWaits);
        begins_ = double(since + wavbox::kUsualLatency + SOFTSYNTH_DEV::GetExtraLatency());
        plays_ = stream_ != nullptr;
    }
    if (output_) sound_->WakeSoundOut(output_);
}

bool MovieSound::render(zuLib::zuAudioBuffer& buffer, double moment) {
    const AudioTurn turn(in_use_, AudioTurn::kNeverWaits);
    if (!turn || !plays_) return false;
    return plays_ = stream_->mix(buffer, std::llround((moment - begins_) * kSoundRate / 1000), volume_);
}
