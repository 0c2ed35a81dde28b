#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "app/devices/midi/devices.h"
#include "engine/playback/midi/asks.h"

// What the settings remember of MIDI devices.

enum MidiDirection : int16_t { kMidiInput = 0, kMidiOutput = 1 };

struct MIDI_PREF_DEV_INFO {
    enum UserFlag : uint16_t { kFollowClock = 1, kFollowTimeCode = 2, kSendClock = 16, kSendTimeCode = 32 };
    enum StateFlag : uint16_t {
        kPresent = 1,
        kGivesClock = 2,
        kOwnPort = 4,
        kGivesTimeCode = 8,
        kTakesClock = 16,
        kTakesTimeCode = 32,
    };

    MidiDirection direction = kMidiInput;
    MidiSystemID system = kMidiPorts;
    int32_t id = 0;
    uint16_t userFlags = 0;
    int16_t base = kUnmappedDevice;
    uint16_t stateFlags = 0;
    std::array<char, 8> reserved = {};
    std::string name = {};
    bool operator==(const MIDI_PREF_DEV_INFO&) const = default;

    bool IsInGroup(int group) const { return base >= 0 && base / kChannelsOfDevice == group; }
};

// The devices of one MIDI system, as a block of the settings holds them.
struct MIDI_PREF {
    enum Flag : uint8_t { kClockToAll = 1, kTimeCodeToAll = 2 };

    MidiSystemID system = kNoMidiPorts;
    std::array<int16_t, 4> systemData = {};  // each system has its own use for them
    uint8_t flags = 0;
    std::vector<MIDI_PREF_DEV_INFO> devices = {};
    bool operator==(const MIDI_PREF&) const = default;

    std::string MakePrefResource() const;
    // False, and nothing changes, for a block that is cut short or of an unknown version.
    bool UsePrefResource(std::string_view block);

    // Null when there is none.
    MIDI_PREF_DEV_INFO* GetDevicePref(int32_t id, MidiDirection direction);
    void SortDevicePrefs();
};

// Those of the machine's ports.
struct CM_PREF : MIDI_PREF {
    CM_PREF() : MIDI_PREF{kMidiPorts} {}

    // Whether other programs find ports of this one.
    bool PublishesPorts() const { return systemData[0] & 1; }
    void SetPublishesPorts(bool on) { systemData[0] = int16_t((systemData[0] & ~1) | on); }

    bool SendsClockTo(const MIDI_PREF_DEV_INFO& output) const;
    bool SendsTimeCodeTo(const MIDI_PREF_DEV_INFO& output) const;

    // Adds the ports that are there now, and tells of the others that they aren't.
    void MergeAvailableDevices();
    // Forgets the devices that nothing is asked of.
    void StripUnmappedDevices();
};

inline CM_PREF gCMPref;

// Where the group of this channel is heard, in words; empty: nowhere.
std::string MIDIPref_GetOutputDeviceNameForVirtChan(int16_t virtual_channel);
