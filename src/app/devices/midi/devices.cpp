#include "app/devices/midi/devices.h"

#include <chrono>
#include <thread>

#include "app/devices/midi/midi_system.h"
#include "engine/playback/midi/lock.h"

namespace {

constexpr int kMidiKeys = 128;

bool is_real_time(const MIDIPACKET& packet) { return packet.status >= kMidiClock; }

}  // namespace

void MIDI_IN_DEV::ReceivePacket(MIDIPACKET packet) {
    const MidiLock lock;
    const bool passes = is_real_time(packet)                 ? passesRealTime
                        : packet.status == kMidiQuarterFrame ? passesTimeCode
                                                             : base != kUnmappedDevice;
    if (!passes) return;
    packet.position = 0;
    packet.virtChan =
        int16_t(std::max<int>(base, 0) + (packet.is_channel_message() ? packet.status & 0x0F : 0));
    owner_.ReceivePacket(packet, this);
}

bool VIRTUAL_OUT_DEV::TransmitChannelizedPacket(MIDIPACKET packet, int16_t channel) {
    if (packet.is_channel_message()) packet.status = uint8_t(packet.command() | channel % kChannelsOfDevice);
    packet.virtChan = int16_t(std::max<int>(base, 0) + channel);
    if (!TransmitPacketToOS(packet)) return false;
    uint8_t& count = sounding_[channel][packet.data1 % kMidiKeys];
    if (packet.starts_note() && count < UINT8_MAX) ++count;
    if (packet.ends_note() && count > 0) --count;
    return true;
}

// For devices that heed the controller which follows.
void VIRTUAL_OUT_DEV::TurnOffAllNotes() {
    const MidiLock lock;
    sounding_ = {};
}

void VIRTUAL_OUT_DEV::TurnOffLoggedNotes() {
    const MidiLock lock;
    for (int16_t channel = 0; channel < CountChannels(); ++channel)
        for (uint8_t key = 0; key < kMidiKeys; ++key)
            for (int left = std::exchange(sounding_[channel][key], 0); left > 0; --left)
                TransmitChannelizedPacket(MIDIPACKET::Message(0, kMidiNoteOff, key), channel);
}

void VIRTUAL_OUT_DEV::SendNoteOffChannelMsg(bool full) {
    constexpr uint8_t kWheelCentreMSB = 64;
    const MidiLock lock;
    for (int16_t channel = 0; channel < CountChannels(); ++channel) {
        const auto send = [&](uint8_t status, uint8_t data1, uint8_t data2) {
            TransmitChannelizedPacket(MIDIPACKET::Message(0, status, data1, data2), channel);
        };
        send(kMidiController, kSustainPedal, 0);
        send(kMidiController, kAllNotesOffController, 0);
        send(kMidiPitchWheel, 0, kWheelCentreMSB);
        if (!full) continue;
        send(kMidiController, kEffectControl, 0);
        send(kMidiController, kReverbDepth, 0);
    }
}

bool MIDI_OUT_DEV::TransmitPacket(const MIDIPACKET& packet, bool sync_only) {
    const bool passes = is_real_time(packet) ? passesRealTime
                        : IsTimeCode(packet) ? passesTimeCode
                                             : !sync_only && base != kUnmappedDevice;
    if (!passes) return true;
    if (packet.virtChan >= 0) {
        const int channel = packet.virtChan - std::max<int>(base, 0);
        return channel < 0 || channel >= kChannelsOfDevice ||
               TransmitChannelizedPacket(packet, int16_t(channel));
    }
    for (int16_t channel = 0; channel < (packet.is_channel_message() ? kChannelsOfDevice : 1); ++channel)
        if (!TransmitChannelizedPacket(packet, channel)) return false;
    return true;
}

bool MIDI_OUT_DEV::IsTimeCode(const MIDIPACKET& packet) {
    constexpr uint8_t kUniversalRealTime = 0x7F, kTimeCodeFamily = 1, kFullFrame = 1;
    if (packet.status != kMidiSystemExclusive) return packet.status == kMidiQuarterFrame;
    switch (packet.kind()) {
        case MIDIPACKET::kFirstChunk:
            return in_full_frame_ = packet.data(0) == kMidiSystemExclusive &&
                                    packet.data(1) == kUniversalRealTime &&
                                    packet.data(3) == kTimeCodeFamily && packet.data(4) == kFullFrame;
        case MIDIPACKET::kMiddleChunk:
            return in_full_frame_;
        case MIDIPACKET::kLastChunk:
            return std::exchange(in_full_frame_, false);
        default:
            return false;
    }
}

// A cable carries about a thousand messages a second.
void MIDI_OUT_DEV::TurnOffAllNotes() {
    constexpr int kBurst = 32;
    constexpr std::chrono::milliseconds kPause{33};
    for (int16_t channel = 0; channel < kChannelsOfDevice; ++channel)
        for (uint8_t key = 0; key < kMidiKeys; ++key) {
            if (key % kBurst == 0) std::this_thread::sleep_for(kPause);
            const MidiLock lock;
            TransmitChannelizedPacket(MIDIPACKET::Message(0, kMidiNoteOff, key), channel);
        }
    VIRTUAL_OUT_DEV::TurnOffAllNotes();
}
