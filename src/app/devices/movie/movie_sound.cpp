#include "app/devices/movie/movie_sound.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>
#include <utility>

#include "app/devices/sound/soft_synth.h"
#include "engine/containers/audio_buffer.h"
#include "engine/containers/audio_turn.h"

namespace {

std::unique_ptr<ReadAhead> read_sound(const platform::MovieFile& movie, int32_t from) {
    return std::make_unique<ReadAhead>([task = movie.sound_from(from, kSoundRate)](
                                           const auto& push, const std::stop_token& stop) {
        platform::ChildOutput sound(task, stop);
        for (std::array<ReadAhead::Frame, 256> block; sound.read(std::as_writable_bytes(std::span(block)));)
            if (!std::ranges::all_of(block, push)) return;
    });
}

}  // namespace

MovieSound::MovieSound() : sound_(hold_.InitializeSound()) {}

MovieSound::~MovieSound() {
    if (output_) sound_->CloseSoundOut(output_);
}

void MovieSound::Open(const platform::MovieFile& movie, int32_t from) {
    Close();
    if (!movie.has_sound || !sound_) return;
    std::unique_ptr<ReadAhead> stream = read_sound(movie, from);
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
    plays_ = stream_->Hear(buffer, std::llround((moment - begins_) * kSoundRate / 1000));
    const float volume = volume_;
    for (const int channel : {0, 1})
        for (float& sample : buffer[channel]) sample *= volume;
    return plays_;
}
