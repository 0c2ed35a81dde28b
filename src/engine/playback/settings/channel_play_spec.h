#pragma once

#include <cstdint>
#include <vector>

#include "engine/playback/midi/packet.h"
#include "engine/playback/settings/midi_control.h"

// What a setting is told by: the controller that carries it.
enum PlayController : uint8_t {
    kReverbTypeController = 6,  // of the master
    kVolumeController = 7,
    kPanController = 10,
    kReverbLevelController = 12,  // of the master
    kReverbController = 91,
};

// Of a MIDIPACKET: a setting sends it, not the music.
inline constexpr uint16_t kChangedSettingFlag = 0x0001;

struct KC_GlobalPlaySpec;

// Volume, pan and reverb of a virtual channel. A volume that goes out is the music's, scaled by the channel's
// and the master's. What is sent goes on the music queue.
struct KC_ChannelPlaySpec {
    int16_t channel = -1;
    KC_MIDIControl volume{kUnityLevel, true, false};
    KC_MIDIControl pan{kCentrePan, true, true};
    KC_MIDIControl reverb{0, false, true};

    KC_ChannelPlaySpec() = default;
    explicit KC_ChannelPlaySpec(uint16_t channel) { Load(channel); }
    bool operator==(const KC_ChannelPlaySpec&) const = default;

    // Without a record only the channel is set.
    bool Load(uint16_t channel);
    void Save(uint16_t channel) const;
    void Save() const { Save(uint16_t(channel)); }

    // That of volume, pan or reverb; else null.
    KC_MIDIControl* control(uint8_t controller);

    // What sets the channel up before the music.
    std::vector<MIDIPACKET> CompileInitialPackets(const KC_GlobalPlaySpec& master);
    void SendInitialPackets(const KC_GlobalPlaySpec& master);
    // A setting has changed while the music plays.
    void UpdateAndSendPackets(uint8_t controller, int16_t value, uint16_t flags,
                              const KC_GlobalPlaySpec& master);
    void UpdateAndSendPacketsForMasterChange(const KC_GlobalPlaySpec& master);
    // Adjusts a controller message of the music, with the master's volume if one is given. False: it would
    // change nothing.
    bool ProcessMIDICntrlMessage(MIDIPACKET& message, const KC_GlobalPlaySpec* master);

private:
    uint8_t outgoing_volume(int input, const KC_GlobalPlaySpec* master) const;
    void resend_volume(const KC_GlobalPlaySpec& master);
};

// The document's master settings: its volume, and in the places of pan and reverb the reverb's type and
// level.
struct KC_GlobalPlaySpec : KC_ChannelPlaySpec {
    static constexpr uint16_t kMasterChannel = 65535;

    KC_GlobalPlaySpec();
    static KC_GlobalPlaySpec of_document();
    void Reset();

    int16_t reverb_type() const { return pan.value; }

    // They go to virtual channel 0; there are none while the reverb is off.
    std::vector<MIDIPACKET> CompileMasterMIDIPackets() const;
    void SendInitialMasterPackets() const;
    // The reverb's type or level has changed while the music plays.
    void UpdateChangeMaster(uint8_t controller) const;
};
