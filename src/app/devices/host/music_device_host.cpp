#include "app/devices/host/music_device_host.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "app/devices/midi/devices.h"
#include "app/devices/sound/bundle_synth.h"
#include "app/devices/sound/soft_synth.h"
#include "engine/containers/audio_turn.h"
#include "engine/playback/midi/lock.h"

namespace {

constexpr float kSilence = 1e-5f;
constexpr double kStaleNoteMs = 500;

void add(std::span<float> sum, std::span<const float> sound) {
    std::ranges::transform(sound, sum, sum.begin(), std::plus());
}

float peak_of(std::span<const float> samples) {
    const auto [least, most] = std::ranges::minmax(samples);
    return std::max(-least, most);
}

}  // namespace

MusicDeviceHost::~MusicDeviceHost() { StopSoundOut(); }

void MusicDeviceHost::StartSoundOut() {
    if (!sound_ || (output_ && output_name_ == gSoftSynthSettings.outputName)) return;
    StopSoundOut();
    output_name_ = gSoftSynthSettings.outputName;
    void* output = sound_->OpenSoundOut(this, kSoundRate, output_name_.c_str());
    const MidiLock lock;
    output_ = output;
}

void MusicDeviceHost::StopSoundOut() {
    void* output = nullptr;
    {
        const MidiLock lock;
        std::swap(output, output_);
    }
    if (output) sound_->CloseSoundOut(output);
}

void MusicDeviceHost::PlayAudio(bool play) {
    audio.Run(play);
    if (play && output_) sound_->WakeSoundOut(output_);
}

std::unique_ptr<platform::Instrument> MusicDeviceHost::Put(int bank,
                                                           std::unique_ptr<platform::Instrument> instrument) {
    const MidiLock lock;
    const AudioTurn turn(in_use_, AudioTurn::kWaits);
    instruments_[size_t(bank)].swap(instrument);
    return instrument;
}

bool MusicDeviceHost::Restore(int bank, const std::string& preset) {
    const AudioTurn turn(in_use_, AudioTurn::kWaits);
    return instrument(bank) && instrument(bank)->restore(preset);
}

// ---- messages

bool MusicDeviceHost::plays(int16_t channel) const {
    return channel >= 0 && channel < kVirtualChannels && instrument(channel / kChannelsOfDevice);
}

bool MusicDeviceHost::send(const Event& event) {
    if (!instrument(event.bank) || !waiting_.push(event)) return false;
    if (output_) sound_->WakeSoundOut(output_);
    return true;
}

bool MusicDeviceHost::MIDIEvent(int16_t channel, uint8_t status, uint8_t data1, uint8_t data2,
                                uint32_t time) {
    const bool names_channel = status < kMidiSystemExclusive;
    const auto send_to = [&](int to) {
        const uint8_t own = names_channel ? uint8_t((status & 0xF0) | to % kChannelsOfDevice) : status;
        return send(
            {time, uint8_t(to / kChannelsOfDevice), uint8_t(1 + data_bytes_of(status)), {own, data1, data2}});
    };
    if (channel != kEveryChannel) return plays(channel) && send_to(channel);
    bool all = true;
    for (int to = 0; to < kVirtualChannels; to += names_channel ? 1 : kChannelsOfDevice) all &= send_to(to);
    return all;
}

bool MusicDeviceHost::SysEx(int16_t channel, std::span<const uint8_t> message, uint32_t time) {
    const auto place =
        std::ranges::find_if(long_messages_, [](const LongMessage& one) { return !one.waits; });
    if (!plays(channel) || place == long_messages_.end() || message.size() > place->bytes.size())
        return false;
    std::ranges::copy(message, place->bytes.begin());
    place->length = message.size();
    place->waits = true;
    const bool sent = send({.time = time, .bank = uint8_t(channel / kChannelsOfDevice), .instead = &*place});
    if (!sent) place->waits = false;
    return sent;
}

bool MusicDeviceHost::TransmitPacket(const MIDIPACKET& packet) {
    if (!plays(packet.virtChan)) return false;
    const int32_t delay = wavbox::kUsualLatency + SOFTSYNTH_DEV::GetExtraLatency() - LatenessOf(packet);
    MIDIEvent(packet.virtChan, packet.status, packet.data1, packet.data2,
              bundle_ ? bundle_->GetSystemTime() + uint32_t(delay) : 0);
    return true;
}

void MusicDeviceHost::AllNotesOff() { MIDIEvent(kEveryChannel, kMidiController, kAllNotesOffController, 0); }

// ---- the audio thread

bool MusicDeviceHost::render(zuLib::zuAudioBuffer& buffer, double moment) {
    const AudioTurn turn(in_use_, AudioTurn::kNeverWaits);
    if (!turn) return true;
    const int frames = std::min(buffer.frames(), platform::Instrument::kMostFrames);
    hand_over_due_events(moment, frames, buffer.rate());
    for (const auto& instrument : instruments_) {
        if (!instrument) continue;
        instrument->run(frames);
        add(buffer[0], instrument->left());
        add(buffer[1], instrument->right());
    }
    reverb_.apply(buffer[0], buffer[1], uses_reverb);
    audio.ReadNextSamples(buffer);
    return audio.IsRunning() || waiting_.front() ||
           std::max(peak_of(buffer[0]), peak_of(buffer[1])) > kSilence;
}

void MusicDeviceHost::hand_over(const Event& event, int frame) {
    LongMessage* const instead = event.instead;
    if (platform::Instrument* instrument = instruments_[event.bank].get())
        instrument->add_message(frame, instead
                                           ? std::span<const uint8_t>(instead->bytes).first(instead->length)
                                           : std::span(event.bytes).first(event.length));
    if (instead) instead->waits = false;
}

void MusicDeviceHost::hand_over_due_events(double moment, int frames, float rate) {
    int frame = 0;
    for (const Event* next; (next = waiting_.front()); waiting_.pop()) {
        const double ms = next->time ? wavbox::ms_until(next->time, moment) : 0, due = ms * rate / 1000;
        if (due >= frames) return;
        frame = std::max(frame, int(due));
        if (!next->starts_note() || ms > -kStaleNoteMs) hand_over(*next, frame);
    }
}

void MusicDeviceHost::skip() {
    constexpr uint8_t kAllSoundOff = 120;  // not every instrument knows it
    const AudioTurn turn(in_use_, AudioTurn::kNeverWaits);
    if (!turn) return;
    for (const Event* next; (next = waiting_.front()); waiting_.pop())
        if (!next->starts_note()) hand_over(*next, 0);
    for (const auto& instrument : instruments_) {
        if (!instrument) continue;
        for (uint8_t channel = 0; channel < kChannelsOfDevice; ++channel)
            for (const uint8_t silencer : {kAllNotesOffController, MidiController(kAllSoundOff)})
                instrument->add_message(
                    0, std::array<uint8_t, 3>{uint8_t(kMidiController | channel), silencer, 0});
        instrument->run(platform::Instrument::kMostFrames);
    }
}
