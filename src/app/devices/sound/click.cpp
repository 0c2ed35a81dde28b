#include "app/devices/sound/click.h"

#include <cmath>
#include <optional>

#include "app/devices/sound/bundle_synth.h"
#include "app/devices/sound/internal_sound.h"
#include "app/devices/sound/soft_synth.h"
#include "engine/containers/audio_buffer.h"
#include "engine/containers/lockless_ring.h"
#include "engine/playback/midi/lock.h"

// The sound, and the output that plays it.
class SOUND_MGR_OUT_DEV::Channel final : public wavbox::SoundSource {
public:
    ~Channel() {
        if (output_) sound_->CloseSoundOut(output_);
    }

    bool Open() {
        bundle_ = hold_.Initialize();
        sound_ = hold_.InitializeSound();
        if (!bundle_ || !sound_ || !Read(platform::installed_data_folder() / "sounds" / "Metronome.wav"))
            return false;
        output_ = sound_->OpenSoundOut(this, kSoundRate, gSoftSynthSettings.outputName.c_str());
        return output_ != nullptr;
    }

    bool Play(const MIDIPACKET& packet) {
        if (!packet.length || !IsInternalSoundKey(packet.data1)) return true;
        if (packet.starts_note() && !key_)
            key_ = packet.data1;
        else if (packet.ends_note() && key_ == packet.data1)
            key_.reset();
        else
            return true;
        const int32_t delay = wavbox::kUsualLatency + SOFTSYNTH_DEV::GetExtraLatency() - LatenessOf(packet);
        const bool queued = waiting_.push({.time = bundle_->GetSystemTime() + uint32_t(delay),
                                           .speed = std::exp2((packet.data1 - kKeyOfRecording) / 12.0),
                                           .gain = key_ ? packet.data2 / 128.0f : 0});
        sound_->WakeSoundOut(output_);
        return queued;
    }

private:
    static constexpr int kKeyOfRecording = 60, kLongestRecording = 10 * kSoundRate;
    static constexpr double kStaleStrokeMs = 500;

    struct Stroke {
        uint32_t time = 0;
        double speed = 1;
        float gain = 0;  // 0 ends the one before
    };

    bool Read(const FSSpec& path) {
        wavbox::AudioFileFormat format;
        void* file = sound_->OpenAudioFile(path.c_str(), &format);
        if (!file) return false;
        recording_ = zuLib::zuAudioBuffer(int(std::min<int64_t>(format.frames, kLongestRecording)), 1,
                                          float(format.rate));
        sound_->ReadAudioFile(file, 0, &recording_);
        sound_->CloseAudioFile(file);
        return recording_.frames() > 0;
    }

    bool render(zuLib::zuAudioBuffer& buffer, double moment) override {
        const std::span<const float> samples = recording_[0];
        for (int frame = 0; frame < buffer.frames(); ++frame, moment += 1000.0 / buffer.rate()) {
            for (const Stroke* next; (next = waiting_.front()) && wavbox::ms_until(next->time, moment) <= 0;
                 waiting_.pop())
                stroke_ = wavbox::ms_until(next->time, moment) > -kStaleStrokeMs ? *next : Stroke(),
                place_ = 0;
            const size_t at = size_t(place_);
            if (at + 1 >= samples.size()) stroke_.gain = 0;
            if (stroke_.gain == 0) continue;
            const float sample = std::lerp(samples[at], samples[at + 1], float(place_ - double(at)));
            buffer[0][frame] = buffer[1][frame] = stroke_.gain * sample;
            place_ += stroke_.speed * recording_.rate() / buffer.rate();
        }
        return stroke_.gain > 0 || waiting_.front();
    }

    void skip() override {
        while (waiting_.front()) waiting_.pop();
        stroke_ = {};
    }

    Brightplay::WAVBOX hold_;
    const Brightplay::WAVBOX::Functions* bundle_ = nullptr;
    const Brightplay::WAVBOX::SoundFunctions* sound_ = nullptr;
    void* output_ = nullptr;
    zuLib::zuAudioBuffer recording_{0, 1, kSoundRate};

    std::optional<uint8_t> key_;  // that sounds
    LocklessRing<Stroke, 64> waiting_;

    // The audio thread's.
    Stroke stroke_;
    double place_ = 0;  // in frames of the recording
};

SOUND_MGR_OUT_DEV::SOUND_MGR_OUT_DEV() : MIDI_OUT_DEV("Internal Click", 0, kInternalClickChannel) {}
SOUND_MGR_OUT_DEV::~SOUND_MGR_OUT_DEV() = default;

bool SOUND_MGR_OUT_DEV::AllocChannel() {
    if (channel_) return true;
    auto channel = std::make_unique<Channel>();
    if (!channel->Open()) return false;
    const MidiLock lock;
    channel_ = std::move(channel);
    return true;
}

void SOUND_MGR_OUT_DEV::DisposeChannel() {
    std::unique_ptr<Channel> closing;  // after the lock
    const MidiLock lock;
    closing.swap(channel_);
}

bool SOUND_MGR_OUT_DEV::TransmitPacketToOS(const MIDIPACKET& packet) {
    return !channel_ || channel_->Play(packet);
}
