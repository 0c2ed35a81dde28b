#pragma once

#include <fluidsynth/types.h>

#include <array>
#include <atomic>
#include <map>
#include <memory>
#include <string>

#include "engine/containers/lockless_ring.h"
#include "engine/utility/audio_bundle.h"
#include "wavbox/limiter.h"

namespace wavbox {

struct SoundFont {
    int id = 0;  // FluidSynth's
    std::string name;
    std::map<std::pair<int, int>, std::string> presets;  // names by bank and program
};

// Turns timed messages into sound, with the presets of SoundFonts.
class Synthesizer final : public SoundSource {
public:
    static constexpr int kChannels = 128, kDrumBank = 128, kLastSlot = 128;

    // Null when FluidSynth can't start.
    static std::unique_ptr<Synthesizer> make(int rate);
    ~Synthesizer();

    // The owner's thread. The sound pauses meanwhile. The lowest slot that has a preset plays it.
    bool load(int slot, const std::string& path);
    bool unload(int slot);
    // Null for an empty slot.
    const SoundFont* font_in(int slot) const;

    // The sender's thread. False for what is no channel message, and when too many wait.
    bool send(uint32_t time, Message message);

    std::atomic<int32_t> volume = kUnitGain / 2, master_volume = kUnitGain;

    bool render(zuLib::zuAudioBuffer& buffer, double moment) override;
    void skip() override;

private:
    struct Timed {
        uint32_t time;
        Message message;
    };
    struct Channel {
        static constexpr uint8_t kUnset = 0xFF;
        uint8_t bank_msb = kUnset, bank_lsb = 0;  // for the next program change alone
        uint8_t parameter_msb = kUnset, parameter_lsb = kUnset;
        int bank = 0, program = 0;
    };

    explicit Synthesizer(int rate);
    int obey_due_messages(double moment, int frames);
    void obey(Message message);
    void control(int channel, uint8_t controller, uint8_t value);
    void change_program(int channel, int program);
    void select_preset(int channel);
    void set_room(int kind);
    void set_reverb_level(int level);
    void remove_font(int slot);

    int rate_;
    fluid_settings_t* settings_ = nullptr;
    fluid_synth_t* synth_ = nullptr;
    std::atomic_flag in_use_;  // whoever has set it may touch synth_ and channels_, and change fonts_
    std::map<int, SoundFont> fonts_;
    std::array<Channel, kChannels> channels_;
    LocklessRing<Timed, 16384> waiting_;
    Limiter limiter_;
    int quiet_frames_;
};

}  // namespace wavbox
