#include <optional>

#include "wavbox/answers.h"
#include "wavbox/pitch_tracker.h"
#include "wavbox/sound_out.h"

namespace wavbox {
namespace {

// Lets the input be heard.
class PlayThrough final : public SoundSource {
public:
    void take(std::span<const float> samples, float gain) {
        for (const float sample : samples) waiting_.push(sample * gain);
    }
    bool render(zuLib::zuAudioBuffer& buffer, double) override {
        const std::span<float> left = buffer[0], right = buffer[1];
        for (size_t frame = 0; frame < left.size() && waiting_.front(); ++frame, waiting_.pop())
            left[frame] = right[frame] = *waiting_.front();
        return true;
    }
    void skip() override {
        while (waiting_.front()) waiting_.pop();
    }

private:
    LocklessRing<float, 8 * AudioStream::kBlockFrames> waiting_;
};

class Recogniser {
public:
    explicit Recogniser(int rate) : tracker(rate), rate_(rate) {}

    bool set(int32_t parameter, int32_t value) {
        switch (parameter) {
            case kRecogniserOn:
                return listen(value);
            case kRecogniserVolume:
                if (value >= 0) tracker.volume = value;
                return value >= 0;
            case kRecogniserPlaysThrough:
                return plays_through = value, listen(input_ != nullptr);
            case kRecogniserInput:
                return device.choose(Direction::kIn, value) && listen(input_ != nullptr);
            case kRecogniserPitchOfA:
                if (value > 0) tracker.pitch_of_a = value;
                return value > 0;
            case kRecogniserHearsVoice:
                return tracker.hears_voice = value, true;
            case kRecogniserSendsBends:
                return tracker.sends_bends = value, true;
            default:
                return true;
        }
    }

    PitchTracker tracker;
    DeviceChoice device;
    bool plays_through = false;

private:
    // Begins anew, with the settings as they are now.
    bool listen(bool on) {
        input_.reset();
        output_.reset();
        tracker.finish(moment_now());
        if (!on) return true;
        input_ = AudioStream::open(Direction::kIn, device.name, rate_, [this](float* samples, int frames) {
            hear({samples, size_t(frames)});
        });
        if (!input_) return false;
        if (plays_through) output_.emplace(through_, rate_).wake();
        input_->start();
        return !input_->broken();
    }

    void hear(std::span<const float> samples) {
        if (output_) through_.take(samples, float(tracker.volume) / kUnitGain);
        tracker.listen(samples, moment_now());
    }

    int rate_;
    PlayThrough through_;
    std::optional<SoundOut> output_;
    std::unique_ptr<AudioStream> input_;
};

Recogniser& recogniser_of(void* handle) { return *static_cast<Recogniser*>(handle); }

}  // namespace

#pragma GCC visibility push(default)
extern "C" {

void* WAVBOX_InitPitchRec(int32_t rate) {
    return is_sound_rate(rate) && !device_names(Direction::kIn).empty() ? new Recogniser(rate) : nullptr;
}

int32_t WAVBOX_FreePitchRec(void* recogniser) {
    if (!recogniser) return kBadArgument;
    delete &recogniser_of(recogniser);
    return kDone;
}

int32_t WAVBOX_SetPRecParameter(void* recogniser, int32_t parameter, int32_t value) {
    if (!recogniser || parameter < kRecogniserOn || parameter > kRecogniserWaveType) return kBadArgument;
    return answer_of(recogniser_of(recogniser).set(parameter, value));
}

int32_t WAVBOX_GetPRecParameter(void* recogniser, int32_t parameter, int32_t* value) {
    if (!recogniser || !value) return kBadArgument;
    switch (const Recogniser& it = recogniser_of(recogniser); parameter) {
        case kRecogniserVolume:
            return *value = it.tracker.volume, kDone;
        case kRecogniserPlaysThrough:
            return *value = it.plays_through, kDone;
        case kRecogniserInput:
            return *value = it.device.index, kDone;
        case kRecogniserLevel:
            return *value = it.tracker.level, kDone;
        default:
            return kBadArgument;
    }
}

int32_t WAVBOX_GetPRecSources(void* recogniser, int32_t* count, char** block) {
    return recogniser && count && block ? hand_out(device_names(Direction::kIn), count, block) : kBadArgument;
}

int32_t WAVBOX_GetPRecMessage(void* recogniser, uint32_t* time, uint32_t* message) {
    if (!recogniser || !message) return kBadArgument;
    auto& heard = recogniser_of(recogniser).tracker.heard;
    const PitchTracker::Heard* oldest = heard.front();
    if (!oldest) return kRefused;
    if (time) *time = oldest->time;
    *message = oldest->message.packed();
    heard.pop();
    return kDone;
}
}
#pragma GCC visibility pop

}  // namespace wavbox
