#include "engine/playback/run/play_state.h"

#include <algorithm>
#include <chrono>
#include <utility>

#include "engine/playback/midi/asks.h"
#include "engine/playback/midi/lock.h"
#include "engine/playback/packets/patches.h"
#include "engine/records/playback_tags.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"

PlaybackState PlayState;

namespace {

constexpr uint16_t kFirstPitchWheel = 8128;

void send_patch_now(int16_t channel, const TMX_PATCH& patch) {
    MIDIPACKET model;
    model.flags = kChangedSettingFlag, model.time = kMidiNow, model.virtChan = channel;
    Xmit(kSendAtOnce, patch, model);
}

int64_t sixtieths_now() {
    using Ticks = std::chrono::duration<int64_t, std::ratio<1, 60>>;
    return std::chrono::duration_cast<Ticks>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

void read_meter(STAFFSTATE& staff) {
    constexpr int kFadeTicks = 6;
    constexpr double kFade = 0.8;
    const int64_t now = sixtieths_now();
    if (std::exchange(staff.meterCount, staff.eventCount) != staff.eventCount) {
        staff.meterTicks = now;
        staff.meterLevel = std::ranges::max(staff.heldNotes, {}, &HeldNote::velocity).velocity;
    } else if (staff.meterLevel > 0) {
        double factor = 1;
        for (; now - staff.meterTicks > kFadeTicks; staff.meterTicks += kFadeTicks) factor *= kFade;
        staff.meterLevel = std::max(int(staff.meterLevel * factor), 1);
    }
}

struct SavedRoute {
    uint8_t velocity;
    int8_t transposition;
    int16_t swing;
};
struct SAVED_MIDI_CHANNEL_INFO {
    TMX_PATCH patch;
    uint8_t pressure, spare;
    uint16_t pitchWheel;
};
constexpr uint16_t kSavedRoutesCmper = 0, kSavedTempoCmper = 1, kSavedChannelsCmper = kVirtualChannels;

}  // namespace

void MIDICHANNELSTATE::SetControllerValue(uint8_t controller, uint8_t value) {
    if (controller < kControllers) controllers[controller] = value;
}
bool MIDICHANNELSTATE::IsControllerSet(uint8_t controller) const {
    return controller < kControllers && controllers[controller] != kUnset;
}
uint8_t MIDICHANNELSTATE::GetControllerValue(uint8_t controller) const {
    return IsControllerSet(controller) ? controllers[controller] : 0;
}

HeldNote* HeldNotes::free_place() {
    for (HeldNote& note : *this)
        if (!note.velocity) return &note;
    return nullptr;
}

HeldNote* HeldNotes::find(int16_t key, int16_t slot) {
    for (HeldNote& note : *this)
        if (note.velocity && note.key == key && note.slot == slot) return &note;
    return nullptr;
}

// ---- The state

OUTPUTROUTESTATE* PlaybackState::route(int number) {
    return size_t(number) < routes.size() ? &routes[size_t(number)] : nullptr;
}
MIDICHANNELSTATE* PlaybackState::channel(int number) {
    return size_t(number) < channels.size() ? &channels[size_t(number)] : nullptr;
}
STAFFSTATE* PlaybackState::staff(int slot) {
    return size_t(slot) < staves.size() ? &staves[size_t(slot)] : nullptr;
}
const STAFFSTATE* PlaybackState::staff(int slot) const {
    return size_t(slot) < staves.size() ? &staves[size_t(slot)] : nullptr;
}

void PlaybackState::Clear() {
    const MidiLock lock;
    routes.fill({});
    channels.fill({});
    staves.clear();
    soloCount = 0;
    sounds = false;
}

void PlaybackState::load_settings(STAFFSTATE& staff) {
    soloCount -= staff.has_solo();
    staff.staffSpec = KC_StaffPlaySpec::of_staff(staff.slot.staff);
    staff.audioSpec = {};
    staff.audioSpec.Load(staff.slot.staff);
    soloCount += staff.has_solo();
}

void PlaybackState::ResetPlaybackState(const OutputRouteTable* route_table,
                                       const ChannelPatchTable* patches) {
    const OutputRouteTable routed = route_table ? *route_table : LoadOutputChannels();
    const ChannelPatchTable sounds_of = patches ? *patches : OutputChannel::LoadAllChannelPatches();
    const MidiLock lock;
    Clear();
    for (size_t i = 0; i < routes.size(); ++i) {
        routes[i].channel = routed[i];
        routes[i].velocity = uint8_t(std::clamp<int16_t>(primeAMP, 0, kHighestMidiValue));
        routes[i].swing = SwingValue;
    }
    for (uint16_t i = 0; i < channels.size(); ++i) {
        channels[i].patch = sounds_of[i];
        channels[i].pitchWheel = kFirstPitchWheel;
        channels[i].spec.Load(i);
    }
    master = KC_GlobalPlaySpec::of_document();
    for (const PlaybackSlot slot : PlaybackSlots()) {
        staves.emplace_back().slot = slot;
        load_settings(staves.back());
    }
}

bool PlaybackState::GetPlay(int16_t slot, int16_t layer) const {
    const STAFFSTATE* of = staff(slot);
    return of && (of->slot.track == kAudioTrack ? of->audioSpec.play : of->staffSpec.GetPlay(layer));
}

bool PlaybackState::GetSolo(int16_t slot, int16_t layer) const {
    const STAFFSTATE* of = staff(slot);
    return of && (of->slot.track == kAudioTrack ? of->audioSpec.solo : of->staffSpec.GetSolo(layer));
}

bool PlaybackState::is_heard(int16_t slot, int16_t layer) const {
    return GetPlay(slot, layer) && (soloCount == 0 || GetSolo(slot, layer));
}

void PlaybackState::Silence(int16_t slot, int16_t entry) {
    const MidiLock lock;
    STAFFSTATE* of = staff(slot);
    if (!of) return;
    soloCount -= of->has_solo();
    of->staffSpec.SetPlay(entry, false);
    of->staffSpec.SetSolo(entry, false);
    soloCount += of->has_solo();
}

std::vector<MIDICHANNELSTATE*> PlaybackState::channels_of_staves() {
    std::vector<MIDICHANNELSTATE*> used;
    for (const STAFFSTATE& staff : staves)
        for (int entry = 0; entry < kSoundingEntries && staff.slot.track == kStaffTrack; ++entry) {
            const OUTPUTROUTESTATE* through = route(staff.staffSpec.GetOutputRoute(entry));
            MIDICHANNELSTATE* on = through ? channel(through->channel) : nullptr;
            if (on && std::ranges::find(used, on) == used.end()) used.push_back(on);
        }
    return used;
}

void PlaybackState::SendMidiPatches(bool send) const {
    ChannelPatchTable patches;
    {
        const MidiLock lock;
        for (int16_t number = 0; number < kVirtualChannels; ++number) {
            const TMX_PATCH& patch = patches[size_t(number)] = channels[size_t(number)].patch;
            if (send && std::ranges::count(routes, number, &OUTPUTROUTESTATE::channel))
                send_patch_now(number, patch);
        }
        if (send) timeMIDI(true);
    }
    if (IsInternalSoundAllocated()) SetInternalSoundPatches(patches);
}

void PlaybackState::SendInitialChannelPackets() {
    const MidiLock lock;
    master.SendInitialMasterPackets();
    for (MIDICHANNELSTATE* used : channels_of_staves()) used->spec.SendInitialPackets(master);
}

// ---- Changes while the music sounds

void PlaybackState::UpdateStaffPlaySpec(int16_t slot) {
    const MidiLock lock;
    if (sounds && staff(slot)) load_settings(*staff(slot));
}

void PlaybackState::UpdateChannelPlaySpec(int16_t number, uint8_t controller) {
    const MidiLock lock;
    if (!sounds || !channel(number)) return;
    KC_ChannelPlaySpec stored{uint16_t(number)};
    if (const KC_MIDIControl* control = stored.control(controller))
        channel(number)->spec.UpdateAndSendPackets(controller, control->value, control->flags, master);
}

void PlaybackState::UpdateMasterPlaySpec(uint8_t controller) {
    const MidiLock lock;
    if (!sounds) return;
    master = KC_GlobalPlaySpec::of_document();
    if (controller != kVolumeController) return master.UpdateChangeMaster(controller);
    for (MIDICHANNELSTATE* used : channels_of_staves())
        used->spec.UpdateAndSendPacketsForMasterChange(master);
}

void PlaybackState::UpdateChannelPatch(int16_t number, const TMX_PATCH& patch) {
    const MidiLock lock;
    if (!sounds || !channel(number)) return;
    channel(number)->patch = patch;
    send_patch_now(number, patch);
}

void PlaybackState::UpdateAllPlaySpecs() {
    const MidiLock lock;
    if (!sounds) return;
    for (STAFFSTATE& staff : staves) load_settings(staff);
    if (master != KC_GlobalPlaySpec::of_document())
        for (const uint8_t controller : {kVolumeController, kReverbTypeController, kReverbLevelController})
            UpdateMasterPlaySpec(controller);
    for (MIDICHANNELSTATE* used : channels_of_staves()) {
        KC_ChannelPlaySpec stored{uint16_t(used->spec.channel)};
        for (const uint8_t controller : {kVolumeController, kPanController, kReverbController})
            if (stored.control(controller)->value != used->spec.control(controller)->value)
                UpdateChannelPlaySpec(used->spec.channel, controller);
    }
}

int PlaybackState::GetPlaybackVolumeLevel(int16_t slot, int instrument) {
    const MidiLock lock;
    STAFFSTATE* of = staff(slot);
    const MIDICHANNELSTATE* on = route(instrument) ? channel(route(instrument)->channel) : nullptr;
    if (!of || of->slot.track != kStaffTrack || !on) return 0;
    read_meter(*of);
    const int volume = on->IsControllerSet(kVolumeController) ? on->GetControllerValue(kVolumeController)
                                                              : kHighestMidiValue;
    const int product =
        of->meterLevel * volume * std::clamp<int>(on->spec.volume.value, 0, kHighestMidiValue);
    return product ? std::max(product / (kHighestMidiValue * kHighestMidiValue), 1) : 0;
}

// ---- From one run to the next

void PlaybackState::SavePlaybackState(int32_t tempo) const {
    const MidiLock lock;
    SavedRoute saved_routes[kRoutes];
    std::ranges::transform(routes, saved_routes, [](const OUTPUTROUTESTATE& route) {
        return SavedRoute{route.velocity, route.transposition, route.swing};
    });
    SaveArrayToOthers(kSavedRoutesTag, kSavedRoutesCmper, 0, saved_routes, sizeof saved_routes);
    SaveArrayToOthers(kSavedRoutesTag, kSavedTempoCmper, 0, &tempo, sizeof tempo);

    SAVED_MIDI_CHANNEL_INFO saved_channels[kVirtualChannels];
    for (uint16_t i = 0; i < channels.size(); ++i) {
        const MIDICHANNELSTATE& channel = channels[i];
        saved_channels[i] = {channel.patch, channel.pressure, 0, channel.pitchWheel};
        if (channel.controllers == MIDICHANNELSTATE().controllers)
            DeleteOthersMultiple(kSavedChannelsTag, i);
        else
            SaveArrayToOthers(kSavedChannelsTag, i, 0, channel.controllers.data(),
                              channel.controllers.size());
    }
    SaveArrayToOthers(kSavedChannelsTag, kSavedChannelsCmper, 0, saved_channels, sizeof saved_channels);
}

std::optional<int32_t> PlaybackState::RestorePlaybackState() {
    const MidiLock lock;
    ResetPlaybackState();
    if (!HaveSavedPlaybackState()) return {};
    SavedRoute saved_routes[kRoutes];
    LoadArrayFromOthers(kSavedRoutesTag, kSavedRoutesCmper, 0, saved_routes, sizeof saved_routes);
    for (size_t i = 0; i < routes.size(); ++i) {
        routes[i].velocity = saved_routes[i].velocity;
        routes[i].transposition = saved_routes[i].transposition;
        routes[i].swing = saved_routes[i].swing;
    }
    SAVED_MIDI_CHANNEL_INFO saved_channels[kVirtualChannels];
    LoadArrayFromOthers(kSavedChannelsTag, kSavedChannelsCmper, 0, saved_channels, sizeof saved_channels);
    for (uint16_t i = 0; i < channels.size(); ++i) {
        MIDICHANNELSTATE& channel = channels[i];
        channel.patch = saved_channels[i].patch;
        channel.pressure = saved_channels[i].pressure;
        channel.pitchWheel = saved_channels[i].pitchWheel;
        if (ExistOther(kSavedChannelsTag, i))
            LoadArrayFromOthers(kSavedChannelsTag, i, 0, channel.controllers.data(),
                                channel.controllers.size());
    }
    int32_t tempo = 0;
    LoadArrayFromOthers(kSavedRoutesTag, kSavedTempoCmper, 0, &tempo, sizeof tempo);
    return tempo;
}

bool PlaybackState::HaveSavedPlaybackState() { return ExistOther(kSavedRoutesTag, kSavedRoutesCmper); }
