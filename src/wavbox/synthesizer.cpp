#include "wavbox/synthesizer.h"

#include <fluidsynth.h>

#include <filesystem>
#include <fstream>
#include <mutex>
#include <system_error>
#include <utility>

#include "engine/containers/audio_buffer.h"
#include "engine/containers/audio_turn.h"
#include "wavbox/midi_numbers.h"

namespace wavbox {

namespace {

constexpr int kStepFrames = 64;  // FluidSynth looks at messages only between such steps
// One soft piano note must be well heard; the limiter deals with an orchestra.
constexpr double kFluidGain = 3.5;
constexpr int kMostVoices = 256;
constexpr double kStaleNoteMs = 500;
constexpr float kSilence = 1e-5f;

constexpr uint8_t kRhythmBanks = 120, kMelodyBanks = 121;  // of General MIDI 2
constexpr uint8_t kRoomParameterMsb = 0, kRoomParameterLsb = 4;

struct Room {
    double size, damping;
};
// Small, medium and large room; medium and large hall; plate.
constexpr Room kRooms[] = {{0.15, 0.6}, {0.35, 0.5}, {0.5, 0.4}, {0.65, 0.35}, {0.8, 0.3}, {0.6, 0.05}};
constexpr int kUsualRoom = 2;
constexpr float kFullReverbSend = 600;  // thousandths

void silence_fluidsynth() {
    const char* no_drivers[] = {nullptr};
    fluid_audio_driver_register(no_drivers);
    for (int level = FLUID_PANIC; level < LAST_LOG_LEVEL; ++level)
        fluid_set_log_function(level, nullptr, nullptr);
}

// FluidSynth hands what it can't read to another library, which complains on the terminal.
bool looks_like_whole_sound_font(const std::string& path) {
    std::error_code error;
    const int64_t size = int64_t(std::filesystem::file_size(path, error));
    if (error) return false;
    std::ifstream file(path, std::ios::binary);
    // Where the chunk of these names ends that begins at a place; below 0 when it isn't there.
    const auto end_of = [&file](int64_t place, std::string_view id, std::string_view kind) -> int64_t {
        char head[12];
        if (!file.seekg(place).read(head, sizeof head)) return -1;
        int64_t length = 0;
        for (int byte = 7; byte >= 4; --byte) length = length << 8 | uint8_t(head[byte]);
        return std::string_view(head, 4) == id && std::string_view(head + 8, 4) == kind ? place + 8 + length
                                                                                        : -1;
    };
    int64_t place = 12;
    for (const char* list : {"INFO", "sdta", "pdta"}) place = end_of(place, "LIST", list);
    return place > 0 && end_of(0, "RIFF", "sfbk") == size;
}

// Presets are named in Latin-1.
std::string preset_name(fluid_preset_t* preset) {
    std::string name;
    for (const uint8_t letter : std::string_view(fluid_preset_get_name(preset)))
        if (letter >= 0xA0)
            name += {char(0xC0 | letter >> 6), char(0x80 | (letter & 0x3F))};
        else
            name += letter < ' ' || letter > '~' ? ' ' : char(letter);
    name.erase(name.find_last_not_of(' ') + 1);
    return name;
}

bool is_drum_channel(int channel) { return channel % 16 == 9; }

}  // namespace

Synthesizer::Synthesizer(int rate) : rate_(rate), limiter_(rate), quiet_frames_(rate) {}

Synthesizer::~Synthesizer() {
    delete_fluid_synth(synth_);
    delete_fluid_settings(settings_);
}

std::unique_ptr<Synthesizer> Synthesizer::make(int rate) {
    static std::once_flag silenced;
    std::call_once(silenced, silence_fluidsynth);
    std::unique_ptr<Synthesizer> made(new Synthesizer(rate));
    fluid_settings_t* const settings = made->settings_ = new_fluid_settings();
    if (!settings || fluid_settings_setnum(settings, "synth.sample-rate", rate) != FLUID_OK) return nullptr;
    fluid_settings_setnum(settings, "synth.gain", kFluidGain);
    fluid_settings_setint(settings, "synth.midi-channels", kChannels);
    fluid_settings_setint(settings, "synth.polyphony", kMostVoices);
    fluid_settings_setint(settings, "synth.threadsafe-api", 0);
    fluid_settings_setint(settings, "synth.lock-memory", 0);
    if (!(made->synth_ = new_fluid_synth(settings))) return nullptr;
    for (int channel = 0; channel < kChannels; ++channel) made->change_program(channel, 0);
    made->set_room(kUsualRoom);
    return made;
}

// ---- SoundFonts

bool Synthesizer::load(int slot, const std::string& path) {
    if (!looks_like_whole_sound_font(path)) return false;
    const AudioTurn turn(in_use_, AudioTurn::kWaits);
    SoundFont font{fluid_synth_sfload(synth_, path.c_str(), false), std::filesystem::path(path).stem(), {}};
    if (font.id == FLUID_FAILED) return false;
    fluid_sfont_t* const loaded = fluid_synth_get_sfont_by_id(synth_, font.id);
    fluid_sfont_iteration_start(loaded);
    while (fluid_preset_t* preset = fluid_sfont_iteration_next(loaded))
        font.presets[{fluid_preset_get_banknum(preset), fluid_preset_get_num(preset)}] = preset_name(preset);
    remove_font(slot);
    fonts_[slot] = std::move(font);
    for (int channel = 0; channel < kChannels; ++channel) select_preset(channel);
    return true;
}

bool Synthesizer::unload(int slot) {
    if (!font_in(slot)) return false;
    const AudioTurn turn(in_use_, AudioTurn::kWaits);
    remove_font(slot);
    for (int channel = 0; channel < kChannels; ++channel) select_preset(channel);
    return true;
}

void Synthesizer::remove_font(int slot) {
    if (!font_in(slot)) return;
    // A font that is still in use would be freed later, from a thread of FluidSynth's.
    fluid_synth_all_sounds_off(synth_, -1);
    float unheard[2][kStepFrames];
    fluid_synth_write_float(synth_, kStepFrames, unheard[0], 0, 1, unheard[1], 0, 1);
    for (int channel = 0; channel < kChannels; ++channel) fluid_synth_unset_program(synth_, channel);
    fluid_synth_sfunload(synth_, fonts_[slot].id, false);
    fonts_.erase(slot);
}

const SoundFont* Synthesizer::font_in(int slot) const {
    const auto found = fonts_.find(slot);
    return found == fonts_.end() ? nullptr : &found->second;
}

// ---- Messages

bool Synthesizer::send(uint32_t time, Message message) {
    if (message.channel >= kChannels || message.command < kNoteOff || message.command > kPitchWheel)
        return false;
    return (message.data1 | message.data2) < 128 && waiting_.push({time, message});
}

void Synthesizer::obey(Message message) {
    const auto [channel, command, data1, data2] = message;
    switch (command) {
        case kNoteOff:
            fluid_synth_noteoff(synth_, channel, data1);
            break;
        case kNoteOn:
            fluid_synth_noteon(synth_, channel, data1, data2);
            break;
        case kKeyPressure:
            fluid_synth_key_pressure(synth_, channel, data1, data2);
            break;
        case kController:
            control(channel, data1, data2);
            break;
        case kProgramChange:
            change_program(channel, data1);
            break;
        case kChannelPressure:
            fluid_synth_channel_pressure(synth_, channel, data1);
            break;
        case kPitchWheel:
            fluid_synth_pitch_bend(synth_, channel, data2 << 7 | data1);
            break;
    }
}

void Synthesizer::control(int number, uint8_t controller, uint8_t value) {
    Channel& channel = channels_[number];
    switch (controller) {
        case kBankMsb:
            channel.bank_msb = value;
            return;
        case kBankLsb:
            channel.bank_lsb = value;
            return;
        case kOwnParameterMsb:
            channel.parameter_msb = value;
            break;
        case kOwnParameterLsb:
            channel.parameter_lsb = value;
            break;
        case kParameterMsb:
        case kParameterLsb:
            channel.parameter_msb = Channel::kUnset;
            break;
        case kDataLsb:
            if (channel.parameter_msb == kRoomParameterMsb && channel.parameter_lsb == kRoomParameterLsb)
                set_room(value);
            break;
        case kMasterReverbLevel:
            if (number == 0) set_reverb_level(value);
            return;
    }
    // FluidSynth would take a change of mode on the first channel for all of them.
    if (controller <= kAllNotesOff) fluid_synth_cc(synth_, number, controller, value);
}

void Synthesizer::change_program(int number, int program) {
    Channel& channel = channels_[number];
    const uint8_t msb = std::exchange(channel.bank_msb, Channel::kUnset),
                  lsb = std::exchange(channel.bank_lsb, 0);
    if (msb == kMelodyBanks)
        channel.bank = lsb;
    else if (msb == kRhythmBanks || is_drum_channel(number))
        channel.bank = kDrumBank;
    else
        channel.bank = msb == Channel::kUnset ? 0 : msb;
    channel.program = program;
    select_preset(number);
}

// A sound that is missing gives way to its General MIDI kin; at last to the first sound of its kind.
void Synthesizer::select_preset(int number) {
    const Channel& channel = channels_[number];
    const bool drums = channel.bank == kDrumBank;
    const int plain_bank = drums ? kDrumBank : 0;
    fluid_synth_set_channel_type(synth_, number, drums ? CHANNEL_TYPE_DRUM : CHANNEL_TYPE_MELODIC);
    for (const auto& preset :
         {std::pair{channel.bank, channel.program}, {plain_bank, channel.program}, {plain_bank, 0}})
        for (const auto& [slot, font] : fonts_)
            if (font.presets.contains(preset)) {
                fluid_synth_program_select(synth_, number, font.id, preset.first, preset.second);
                return;
            }
    fluid_synth_unset_program(synth_, number);
}

void Synthesizer::set_room(int kind) {
    const Room room = kRooms[kind < std::ssize(kRooms) ? kind : kUsualRoom];
    fluid_synth_set_reverb_group_roomsize(synth_, -1, room.size);
    fluid_synth_set_reverb_group_damp(synth_, -1, room.damping);
}

// It adds to what each channel sends of its own accord.
void Synthesizer::set_reverb_level(int level) {
    for (int channel = 0; channel < kChannels; ++channel)
        fluid_synth_set_gen(synth_, channel, GEN_REVERBSEND, kFullReverbSend * float(level) / 127);
}

// ---- Sound

bool Synthesizer::render(zuLib::zuAudioBuffer& buffer, double moment) {
    const AudioTurn turn(in_use_, AudioTurn::kNeverWaits);
    if (!turn) return true;
    const int frames_of_silence = rate_ / 4;
    const float gain = float(volume) * float(master_volume) / (kUnitGain * kUnitGain);

    for (int frame = 0, count; frame < buffer.frames(); frame += count) {
        count = obey_due_messages(moment + frame * 1000.0 / rate_, buffer.frames() - frame);
        if (quiet_frames_ >= frames_of_silence) continue;
        const std::span<float> left = buffer[0].subspan(frame, count),
                               right = buffer[1].subspan(frame, count);
        fluid_synth_write_float(synth_, count, left.data(), 0, 1, right.data(), 0, 1);
        const bool sounds =
            limiter_.apply(left, right, gain) > kSilence || fluid_synth_get_active_voice_count(synth_) > 0;
        quiet_frames_ = sounds ? 0 : quiet_frames_ + count;
    }
    return quiet_frames_ < frames_of_silence || waiting_.front();
}

// Answers for how many of the frames nothing more is due.
int Synthesizer::obey_due_messages(double moment, int frames) {
    const double step_ms = kStepFrames * 1000.0 / rate_;
    for (const Timed* next; (next = waiting_.front()); waiting_.pop()) {
        const double ms = ms_until(next->time, moment), steps = std::round(ms / step_ms);
        if (steps > 0) return int(std::min<double>(steps * kStepFrames, frames));
        if (!starts_note(next->message) || ms > -kStaleNoteMs) obey(next->message);
        quiet_frames_ = 0;
    }
    return frames;
}

void Synthesizer::skip() {
    const AudioTurn turn(in_use_, AudioTurn::kNeverWaits);
    if (!turn) return;
    for (const Timed* next; (next = waiting_.front()); waiting_.pop())
        if (!starts_note(next->message)) obey(next->message);
    fluid_synth_all_sounds_off(synth_, -1);
}

}  // namespace wavbox
