#include <optional>

#include "wavbox/answers.h"
#include "wavbox/midi_numbers.h"
#include "wavbox/sound_out.h"
#include "wavbox/synthesizer.h"

namespace wavbox {
namespace {

constexpr int32_t kPrograms = 128;
constexpr int32_t kMostVolume = 16 * kUnitGain, kMostLatency = 10000;

struct SoftSynth {
    std::unique_ptr<Synthesizer> synthesizer;
    std::optional<SoundOut> output;  // none when the caller fetches the sound
    DeviceChoice device;
    std::atomic<bool> on = true;
    std::atomic<int32_t> latency = kUsualLatency;

    bool set(int32_t parameter, int32_t value) {
        switch (parameter) {
            case kSynthOn:
                on = value;
                if (output) output->set_on(value);
                return true;
            case kSynthVolume:
                return store(synthesizer->volume, value, kMostVolume);
            case kSynthMasterVolume:
                return store(synthesizer->master_volume, value, kMostVolume);
            case kSynthOutput:
                if (!output || !device.choose(Direction::kOut, value)) return false;
                output->set_device(device.name);
                return true;
            default:
                return store(latency, value, kMostLatency);
        }
    }

    static bool store(std::atomic<int32_t>& place, int32_t value, int32_t most) {
        if (value >= 0 && value <= most) place = value;
        return place == value;
    }
};

SoftSynth& soft_synth(void* handle) { return *static_cast<SoftSynth*>(handle); }

int32_t or_first(int32_t number, int32_t last) { return number >= 0 && number <= last ? number : 0; }

// Null where there is none.
const SoundFont* font_of(void* synth, int32_t slot) {
    return soft_synth(synth).synthesizer->font_in(or_first(slot, Synthesizer::kLastSlot + 1));
}
const std::string* name_in(const SoundFont* font, int32_t bank, int32_t program) {
    if (!font) return nullptr;
    const auto found = font->presets.find({or_first(bank, Synthesizer::kDrumBank), program});
    return found == font->presets.end() ? nullptr : &found->second;
}

}  // namespace

#pragma GCC visibility push(default)
extern "C" {

void* WAVBOX_InitSoftSynth(const char* sound_font, int32_t rate) {
    return WAVBOX_InitSoftSynthCustom(sound_font, rate, nullptr);
}

void* WAVBOX_InitSoftSynthCustom(const char* sound_font, int32_t rate, CustomOutput* output) {
    if (!sound_font || !is_sound_rate(rate)) return nullptr;
    auto made = std::make_unique<SoftSynth>();
    made->synthesizer = Synthesizer::make(rate);
    if (!made->synthesizer || !made->synthesizer->load(0, sound_font)) return nullptr;
    if (output)
        output->source = made->synthesizer.get();
    else
        made->output.emplace(*made->synthesizer, rate);
    return made.release();
}

int32_t WAVBOX_FreeSoftSynth(void* synth) {
    if (!synth) return kBadArgument;
    delete &soft_synth(synth);
    return kDone;
}

int32_t WAVBOX_SetSoftSynthParameter(void* synth, int32_t parameter, int32_t value) {
    if (!synth || parameter < kSynthOn || parameter > kSynthLatency) return kBadArgument;
    return answer_of(soft_synth(synth).set(parameter, value));
}

int32_t WAVBOX_GetSoftSynthParameter(void* synth, int32_t parameter, int32_t* value) {
    if (!synth || !value) return kBadArgument;
    switch (const SoftSynth& it = soft_synth(synth); parameter) {
        case kSynthVolume:
            return *value = it.synthesizer->volume, kDone;
        case kSynthMasterVolume:
            return *value = it.synthesizer->master_volume, kDone;
        case kSynthOutput:
            return *value = it.device.index, kDone;
        case kSynthLatency:
            return *value = it.latency, kDone;
        default:
            return kBadArgument;
    }
}

int32_t WAVBOX_GetSoftSynthSources(void* synth, int32_t* count, char** block) {
    return synth && count && block ? hand_out(device_names(Direction::kOut), count, block) : kBadArgument;
}

int32_t WAVBOX_GetSoftSynthBankInfo(void* synth, int32_t slot, int32_t bank, int32_t* count, char** block) {
    if (!synth || !count || !block) return kBadArgument;
    *count = 0, *block = nullptr;
    const SoundFont* font = font_of(synth, slot);
    if (!font) return kRefused;
    std::vector<std::string> names{font->name};
    bool any = false;
    for (int32_t program = 0; program < kPrograms; ++program) {
        const std::string* name = name_in(font, bank, program);
        names.push_back(name ? *name : "N/A");
        any = any || name;
    }
    return any ? hand_out(names, count, block) : kRefused;
}

int32_t WAVBOX_GetSoftSynthPatchInfo(void* synth, int32_t slot, int32_t bank, int32_t program, char** block) {
    if (!synth || !block) return kBadArgument;
    *block = nullptr;
    const std::string* name = name_in(font_of(synth, slot), bank, program);
    return name ? hand_out({*name}, nullptr, block) : kRefused;
}

int32_t WAVBOX_SendSoftSynthMessage(void* synth, uint32_t time, uint32_t bits) {
    if (!synth) return kBadArgument;
    SoftSynth& it = soft_synth(synth);
    const Message message = Message::unpacked(bits);
    if (!it.on && starts_note(message)) return kRefused;
    const bool queued =
        it.synthesizer->send(time ? time : WAVBOX_GetSystemTime() + uint32_t(it.latency), message);
    if (it.output) it.output->wake();
    return answer_of(queued);
}

int32_t WAVBOX_LoadSoftSynthBank(void* synth, int32_t slot, const char* sound_font) {
    if (!synth) return kBadArgument;
    Synthesizer& synthesizer = *soft_synth(synth).synthesizer;
    if (slot == kEverySlot) {
        for (int each = 0; each <= Synthesizer::kLastSlot; ++each) synthesizer.unload(each);
        return kDone;
    }
    if (slot < 0) return answer_of(slot >= -Synthesizer::kLastSlot && synthesizer.unload(-slot));
    const bool loaded = slot <= Synthesizer::kLastSlot && sound_font && synthesizer.load(slot, sound_font);
    return loaded ? kDone : kUnreadableSoundFont;
}
}
#pragma GCC visibility pop

}  // namespace wavbox
