#include "app/devices/host/audio_clips.h"

#include <algorithm>
#include <utility>

#include "engine/containers/audio_turn.h"

// The ones before go with the argument, after the audio thread has let go of them.
void AudioFileSchema::SetClips(Clips clips) {
    const AudioTurn turn(in_use_, AudioTurn::kWaits);
    clips_.swap(clips);
}

void AudioFileSchema::ReadNextSamples(zuLib::zuAudioBuffer& output) {
    const AudioTurn turn(in_use_, AudioTurn::kNeverWaits);
    if (!turn || !running_ || clips_.empty()) return;
    mix_.set_frames(output.frames());
    mix_.silence();
    for (const auto& clip : clips_)
        if (clip->enabled) clip->ReadNextSamples(mix_);
    pan.ApplyPanToBuffer(mix_);
    ApplyVolumeToBuffer(mix_);
    AdditiveMix(output, mix_, 0, 0, output.frames(), true);
}

void AudioFileSchema::AudioFileClip::ReadNextSamples(zuLib::zuAudioBuffer& mix) {
    const auto frame_of = [&](int64_t moment) {
        return int(std::clamp<int64_t>(moment - clock_, 0, mix.frames()));
    };
    const int first = frame_of(start_), end = frame_of(end_);
    const int64_t from = clock_ + first - start_;
    clock_ += mix.frames();
    if (first == end) return;
    sound_.set_frames(end - first);
    file_->Hear(sound_, from);
    if (!audible) return;
    pan.ApplyPanToBuffer(sound_);
    ApplyVolumeToBuffer(sound_);
    AdditiveMix(mix, sound_, first, 0, end - first, true);
}
