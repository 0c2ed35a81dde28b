#include "app/devices/midi/thru.h"

#include <array>

#include "app/devices/midi/midi_system.h"
#include "app/shell/commands/commands.h"
#include "app/shell/life/preferences.h"
#include "app/tools/simple_entry/asks.h"
#include "engine/playback/midi/lock.h"
#include "engine/playback/settings/staff_play_spec.h"
#include "engine/utility/files/notices.h"

namespace {

using EchoTable = std::array<uint8_t, kVirtualChannels>;

// The first channels lead to themselves, the rest to channel 0.
constexpr EchoTable echo_table(int own_channels) {
    EchoTable table{};
    for (int channel = 0; channel < own_channels; ++channel) table[channel] = uint8_t(channel);
    return table;
}
constexpr EchoTable kFirstEchoTable = echo_table(kVirtualChannels / 2);

// The ports' threads read these under the MidiLock.
MIDI_THRU_TYPE MidiThruType = kSmartThru;
EchoTable MidiEchoChannel = kFirstEchoTable, SmartEchoVirtualChannel = kFirstEchoTable;
uint8_t FixedEchoVirtualChannel = 0;
bool MidiEchoIsOn = false;

bool is_virtual_channel(int channel) { return channel >= 0 && channel < kVirtualChannels; }

void SetMidiEchoOn(bool on) {
    const MidiLock lock;
    MidiEchoIsOn = on;
    zeroQueue(kThruQueue);
}

void MidiThruDialog() {
    SetMidiThruType(UseMidiThru() ? kThruOff : kSmartThru);
    UseMidiThru() ? MIDIEchoStart() : MIDIEchoStop();
}

const Commands kThruCommand{{.code = command("MIDt"), .run = MidiThruDialog, .checked = UseMidiThru}};

void pause_thru_for_dialog(bool opens) {
    static bool was_on = false;
    if (opens) was_on = IsMidiEchoOn();
    if (was_on) opens ? MIDIEchoStop() : MIDIEchoStart();
}
const Listener kThruPausesForSaving(notices::save_dialog_is_open, Turn::kEngine, pause_thru_for_dialog);

// The stored table: a count of 16 bits, then a byte for each input channel.
constexpr int16_t kEchoTableBlock = 266;
constexpr size_t kEchoCountBytes = 2;

std::string stored_echo_table() {
    std::string block;
    PutNumberInBlock(block, 0, kVirtualChannels);
    return block.append(MidiEchoChannel.begin(), MidiEchoChannel.end());
}

void set_stored_echo_table(std::string_view block) {
    const MidiLock lock;
    MidiEchoChannel = block.empty() ? kFirstEchoTable : echo_table(kVirtualChannels);
    const int count = std::min<int>(NumberInBlock(block, 0), int(block.size()) - int(kEchoCountBytes));
    for (int16_t input = 0; input < std::min<int>(count, kVirtualChannels); ++input)
        SetMidiEchoTableVirtChannel(input, uint8_t(block[kEchoCountBytes + input]));
}

const Preferences kThruSettings{
    Preference(234, kSmartThru, GetMidiThruType, SetMidiThruType),
    Preference(392, 0, GetFixedEchoVirtChannel, SetFixedEchoVirtChannel).narrow(),
};
const PreferenceBlocks kThruBlocks{
    {.number = kEchoTableBlock, .headed = true, .get = stored_echo_table, .set = set_stored_echo_table}};

}  // namespace

bool IsMidiEchoOn() { return MidiEchoIsOn; }

bool MIDIEchoStart() {
    if (MidiEchoIsOn || !gMIDISystem) return MidiEchoIsOn;
    gMIDISystem->Activate();
    SetMidiEchoOn(true);
    return true;
}

bool MIDIEchoStop() {
    if (!MidiEchoIsOn) return true;
    SetMidiEchoOn(false);
    gMIDISystem->Deactivate();
    return true;
}

MIDI_THRU_TYPE GetMidiThruType() { return MidiThruType; }

void SetMidiThruType(MIDI_THRU_TYPE type) {
    const MidiLock lock;
    MidiThruType = type;
}

int16_t GetMidiEchoVirtChannel(int16_t input) {
    const MidiLock lock;
    switch (MidiThruType) {
        case kSmartThru:
            return is_virtual_channel(input) ? SmartEchoVirtualChannel[input] : 0;
        case kThruByTable:
            return GetMidiEchoTableVirtChannel(input);
        case kThruOnFixedChannel:
            return FixedEchoVirtualChannel;
        default:
            return input;
    }
}

int16_t GetMidiEchoTableVirtChannel(int16_t input) {
    return is_virtual_channel(input) ? MidiEchoChannel[input] : 0;
}

void SetMidiEchoTableVirtChannel(int16_t input, int16_t echo) {
    const MidiLock lock;
    if (is_virtual_channel(input)) MidiEchoChannel[input] = uint8_t(echo);
}

uint8_t GetFixedEchoVirtChannel() { return FixedEchoVirtualChannel; }

void SetFixedEchoVirtChannel(uint8_t echo) {
    const MidiLock lock;
    FixedEchoVirtualChannel = echo;
}

void SetSmartMidiThruVirtChannel(int16_t staff, int16_t layer, int16_t input) {
    const int16_t echo = GetVirtualChannel(staff, layer);
    if (!is_virtual_channel(echo)) return;
    const MidiLock lock;
    if (input == kEveryChannel) SmartEchoVirtualChannel.fill(uint8_t(echo));
    if (is_virtual_channel(input)) SmartEchoVirtualChannel[input] = uint8_t(echo);
}

void SetSmartMidiThruVirtChannel(int16_t staff, int16_t layer) {
    SetSmartMidiThruVirtChannel(staff, layer, kEveryChannel);
}
