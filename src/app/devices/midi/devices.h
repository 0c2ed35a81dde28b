#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <utility>

#include "engine/playback/midi/packet.h"

class MIDI_SYS;

// What all MIDI devices have in common. Packets reach and leave them under the MidiLock.

enum MidiController : uint8_t {
    kBankSelectMSB = 0,
    kEffectControl = 12,
    kBankSelectLSB = 32,
    kSustainPedal = 64,
    kReverbDepth = 91,
    kAllNotesOffController = 123,
};

inline constexpr int16_t kUnmappedDevice = -1;

class MIDI_DEV {
public:
    enum Connection : int16_t { kConnected = 0, kFoundMissing = 1, kStillMissing = 2 };

    MIDI_DEV() = default;
    MIDI_DEV(std::string name, int32_t id, int16_t base) : name(std::move(name)), id(id), base(base) {}
    virtual ~MIDI_DEV() = default;
    MIDI_DEV(const MIDI_DEV&) = delete;
    MIDI_DEV& operator=(const MIDI_DEV&) = delete;

    virtual Connection CheckConnection() { return kConnected; }
    bool Serves(int16_t virtual_channel) const {
        return base >= 0 && virtual_channel >= base && virtual_channel < base + kChannelsOfDevice;
    }

    std::string name;
    int32_t id = 0;                  // by which the settings know it; 0: built in
    int16_t base = kUnmappedDevice;  // the virtual channel of its first channel
    // Whether clock, start and stop, and whether time code pass. Both also do while it is unmapped.
    bool passesRealTime = false, passesTimeCode = false;
};

class MIDI_IN_DEV : public MIDI_DEV {
public:
    MIDI_IN_DEV(MIDI_SYS& owner, std::string name, int32_t id, int16_t base)
        : MIDI_DEV(std::move(name), id, base), owner_(owner) {}

    // A message as it came, with its status, length and data. Any thread.
    void ReceivePacket(MIDIPACKET packet);

protected:
    MIDI_SYS& owner_;
};

// An output that knows which of its notes sound, so that a stop ends exactly those.
class VIRTUAL_OUT_DEV : public MIDI_DEV {
public:
    using MIDI_DEV::MIDI_DEV;

    // Passes on what is meant for this device. False only when that fails.
    virtual bool TransmitPacket(const MIDIPACKET& packet, bool sync_only) = 0;
    // May pause between bursts, so hold no MidiLock.
    virtual void TurnOffAllNotes();
    void TurnOffLoggedNotes();
    // Releases pedal and wheel on each channel; `full` also takes back effects and reverb.
    void SendNoteOffChannelMsg(bool full);

protected:
    virtual bool TransmitPacketToOS(const MIDIPACKET& packet) = 0;
    virtual int16_t CountChannels() const = 0;

    // On one of the device's own channels.
    bool TransmitChannelizedPacket(MIDIPACKET packet, int16_t channel);

private:
    std::array<std::array<uint8_t, 128>, kVirtualChannels> sounding_{};  // by channel and key
};

// Sixteen channels from its base on.
class MIDI_OUT_DEV : public VIRTUAL_OUT_DEV {
public:
    using VIRTUAL_OUT_DEV::VIRTUAL_OUT_DEV;

    bool TransmitPacket(const MIDIPACKET& packet, bool sync_only) final;
    void TurnOffAllNotes() override;

private:
    int16_t CountChannels() const final { return kChannelsOfDevice; }
    bool IsTimeCode(const MIDIPACKET& packet);

    bool in_full_frame_ = false;  // between the chunks of a time code message
};
