#include "app/devices/ports/device_prefs.h"

#include <strings.h>

#include <algorithm>

#include "app/devices/midi/system_choice.h"
#include "app/devices/ports/port_service.h"
#include "app/devices/sound/soft_synth.h"
#include "app/shell/life/preferences.h"
#include "platform/texts.h"

namespace {

using StoredDevice = MIDI_PREF_DEV_INFO;

enum DeviceBlockVersion : int32_t {
    kWithShortNames = 0x01000001,
    kWithoutFlags = 0x01010000,
    kNewestDeviceBlock = 0x01020000,
};
enum DeviceBlockPlace : size_t {
    kSystemAt = 4,
    kSystemDataAt = 6,
    kListFlagsAt = 22,
    kDeviceCountAt = 30,
    kFirstDeviceAt = 32,
};

// Where the fields of an entry lie that have moved.
struct EntryLayout {
    size_t size, base, state, reserved, name, name_size;
};
constexpr EntryLayout kEntryLayout{534, 10, 12, 14, 22, 512}, kShortEntryLayout{54, 42, 44, 46, 10, 32};
constexpr size_t kEntrySystemAt = 2, kEntryIdAt = 4, kEntryUserFlagsAt = 8;

StoredDevice read_device(std::string_view entry, const EntryLayout& at) {
    StoredDevice device{.direction = NumberInBlock(entry, 0) ? kMidiOutput : kMidiInput,
                        .system = MidiSystemID(int16_t(NumberInBlock(entry, kEntrySystemAt))),
                        .id = NumberInBlock(entry, kEntryIdAt, 4),
                        .userFlags = uint16_t(NumberInBlock(entry, kEntryUserFlagsAt)),
                        .base = int16_t(NumberInBlock(entry, at.base)),
                        .stateFlags = uint16_t(NumberInBlock(entry, at.state))};
    if (device.base < 0 || device.base > kVirtualChannels - kChannelsOfDevice) device.base = kUnmappedDevice;
    if (&at == &kShortEntryLayout) device.userFlags = device.userFlags != 0;
    entry.copy(device.reserved.data(), device.reserved.size(), at.reserved);
    const std::string_view name = entry.substr(at.name, at.name_size - 1);
    device.name = name.substr(0, name.find('\0'));
    return device;
}

std::string stored_device(const StoredDevice& device) {
    const EntryLayout& at = kEntryLayout;
    std::string entry(at.size, '\0');
    PutNumberInBlock(entry, 0, device.direction);
    PutNumberInBlock(entry, kEntrySystemAt, device.system);
    PutNumberInBlock(entry, kEntryIdAt, device.id, 4);
    PutNumberInBlock(entry, kEntryUserFlagsAt, device.userFlags);
    PutNumberInBlock(entry, at.base, device.base);
    PutNumberInBlock(entry, at.state, device.stateFlags);
    std::ranges::copy(device.reserved, &entry[at.reserved]);
    std::ranges::copy(platform::cut_text(device.name, at.name_size - 1), &entry[at.name]);
    return entry;
}

constexpr uint16_t abilities_of(MidiDirection direction) {
    return direction == kMidiInput ? StoredDevice::kGivesClock | StoredDevice::kGivesTimeCode
                                   : StoredDevice::kTakesClock | StoredDevice::kTakesTimeCode;
}

// ---- the three blocks

constexpr int16_t kDriverBlock = 268, kPortsBlock = 289, kSoftSynthBlock = 290;

// The serial driver's two ports. There is no such driver here: the block is only kept.
constexpr auto kSerialDriver = MidiSystemID(1);
MIDI_PREF gMIDIDriverPref{kSerialDriver};

void set_driver_block(std::string_view block) {
    constexpr int16_t kDriverSetting = 128;
    gMIDIDriverPref = {kSerialDriver, {kDriverSetting}};
    if (gMIDIDriverPref.UsePrefResource(block)) return;
    for (int32_t id = 0; id < 4; ++id) {
        const bool input = id % 2 == 0;
        gMIDIDriverPref.devices.push_back(
            {.direction = input ? kMidiInput : kMidiOutput,
             .system = kSerialDriver,
             .id = id,
             .userFlags = uint16_t(id == 0 ? StoredDevice::kFollowClock : 0),
             .base = id < 2 ? int16_t(0) : kUnmappedDevice,
             .stateFlags = uint16_t(StoredDevice::kPresent | (input ? abilities_of(kMidiInput) : 0)),
             .name = std::string(platform::text(32300, id + 1))});
    }
}

bool use_newer_block(MIDI_PREF& pref, std::string_view block) {
    return NumberInBlock(block, 0, 4) != kWithShortNames && pref.UsePrefResource(block);
}

// The synthesizer's one device is named after the sound output.
std::string soft_synth_block() {
    const SoftSynthSettings& settings = gSoftSynthSettings;
    return MIDI_PREF{.system = kSoftSynth,
                     .systemData = {0, settings.volume, settings.inUse, settings.extraLatency},
                     .devices = {{.direction = kMidiOutput,
                                  .system = kSoftSynth,
                                  .stateFlags = StoredDevice::kPresent,
                                  .name = settings.outputName}}}
        .MakePrefResource();
}

void set_soft_synth_block(std::string_view block) {
    gSoftSynthSettings = {};
    MIDI_PREF pref;
    if (!use_newer_block(pref, block)) return;
    const auto [reserved, volume, flags, latency] = pref.systemData;
    gSoftSynthSettings = {bool(flags & 1), std::clamp<int16_t>(volume, 0, SoftSynthSettings::kFullVolume),
                          std::clamp<int16_t>(latency, 0, SoftSynthSettings::kMostExtraLatency),
                          pref.devices.empty() ? "" : pref.devices.front().name};
}

const PreferenceBlocks kDeviceBlocks{
    {.number = kDriverBlock,
     .get = [] { return gMIDIDriverPref.MakePrefResource(); },
     .set = set_driver_block},
    {.number = kPortsBlock,
     .get = [] { return gCMPref.MakePrefResource(); },
     .set = [](std::string_view block) { use_newer_block(gCMPref = {}, block); }},
    {.number = kSoftSynthBlock, .get = soft_synth_block, .set = set_soft_synth_block},
};

}  // namespace

std::string MIDI_PREF::MakePrefResource() const {
    std::string block(kFirstDeviceAt, '\0');
    PutNumberInBlock(block, 0, kNewestDeviceBlock, 4);
    PutNumberInBlock(block, kSystemAt, system);
    for (size_t word = 0; word < systemData.size(); ++word)
        PutNumberInBlock(block, kSystemDataAt + 2 * word, systemData[word]);
    block[kListFlagsAt] = char(flags);
    PutNumberInBlock(block, kDeviceCountAt, int32_t(devices.size()));
    for (const StoredDevice& device : devices) block += stored_device(device);
    return block;
}

bool MIDI_PREF::UsePrefResource(std::string_view block) {
    const int32_t version = NumberInBlock(block, 0, 4);
    if (version != kWithShortNames && version != kWithoutFlags && version != kNewestDeviceBlock) return false;
    const EntryLayout& layout = version == kWithShortNames ? kShortEntryLayout : kEntryLayout;
    const size_t count = uint16_t(NumberInBlock(block, kDeviceCountAt));
    if (block.size() < kFirstDeviceAt + count * layout.size) return false;

    for (size_t word = 0; word < systemData.size(); ++word)
        systemData[word] = int16_t(NumberInBlock(block, kSystemDataAt + 2 * word));
    flags = version == kNewestDeviceBlock ? uint8_t(block[kListFlagsAt]) : uint8_t(kClockToAll);
    devices.clear();
    for (size_t index = 0; index < count; ++index)
        devices.push_back(
            read_device(block.substr(kFirstDeviceAt + index * layout.size, layout.size), layout));
    return true;
}

MIDI_PREF_DEV_INFO* MIDI_PREF::GetDevicePref(int32_t id, MidiDirection direction) {
    const auto found = std::ranges::find_if(devices, [&](const StoredDevice& device) {
        return device.system == system && device.id == id && device.direction == direction;
    });
    return found == devices.end() ? nullptr : &*found;
}

void MIDI_PREF::SortDevicePrefs() {
    std::ranges::stable_sort(devices, [](const StoredDevice& a, const StoredDevice& b) {
        return a.system != b.system ? a.system < b.system : strcasecmp(a.name.c_str(), b.name.c_str()) < 0;
    });
}

bool CM_PREF::SendsClockTo(const StoredDevice& output) const {
    return flags & kClockToAll ? output.stateFlags & StoredDevice::kTakesClock
                               : output.userFlags & StoredDevice::kSendClock;
}

bool CM_PREF::SendsTimeCodeTo(const StoredDevice& output) const {
    return flags & kTimeCodeToAll ? output.stateFlags & StoredDevice::kTakesTimeCode
                                  : output.userFlags & StoredDevice::kSendTimeCode;
}

void CM_PREF::MergeAvailableDevices() {
    for (StoredDevice& device : devices)
        if (device.system == system) device.stateFlags &= ~StoredDevice::kPresent;
    if (!gCoreMIDIService) return;
    for (const MidiEndpoint& port : gCoreMIDIService->endpoints()) {
        StoredDevice* device = GetDevicePref(port.id, port.direction);
        if (!device) device = &devices.emplace_back(StoredDevice{.direction = port.direction, .id = port.id});
        device->name = port.name;
        device->stateFlags = StoredDevice::kPresent | abilities_of(port.direction) |
                             (port.IsOwn() ? StoredDevice::kOwnPort : 0);
    }
}

void CM_PREF::StripUnmappedDevices() {
    std::erase_if(devices, [this](const StoredDevice& device) {
        return device.system == system && device.base < 0 && !device.userFlags && !SendsClockTo(device) &&
               !SendsTimeCodeTo(device);
    });
}

std::string MIDIPref_GetOutputDeviceNameForVirtChan(int16_t virtual_channel) {
    const int group = virtual_channel / kChannelsOfDevice;
    if (GetInternalSpeakerPlayback())
        return std::string(platform::text(10258, gSoftSynthSettings.inUse ? 24 : 25)) + ' ' +
               std::to_string(group + 1);
    std::string names;
    for (const StoredDevice& device : gCMPref.devices)
        if (gPrefMIDISystemID == kMidiPorts && device.direction == kMidiOutput && device.IsInGroup(group))
            names += (names.empty() ? "" : ", ") + device.name;
    return names;
}
