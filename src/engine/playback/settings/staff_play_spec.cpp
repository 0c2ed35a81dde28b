#include "engine/playback/settings/staff_play_spec.h"

#include <algorithm>

#include "engine/files/asks.h"
#include "engine/playback/midi/packet.h"
#include "engine/playback/settings/output_channels.h"
#include "engine/records/playback_tags.h"
#include "engine/score/frames/layers.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"

namespace {

struct KC_StaffPlayData {
    struct Group {
        int16_t route, volume;
        uint16_t volumeFlags;
        int16_t playFlags;
    };
    static constexpr int kOrder[kPlayEntries] = {kChordsEntry, kExpressionsEntry, 0, 1, 2, 3};
    Group groups[kPlayEntries];
};
static_assert(sizeof(KC_StaffPlayData) == 48);

struct KC_AudioPlayData {
    int16_t level = 0, pan = kCentrePan;
    int16_t unused[3] = {};
    int16_t playFlags = KC_LayerPlaySpec::kPlays;
};

int16_t first_playback_slot(uint16_t list) { return list == kStudioStaves ? 2 : 1; }

}  // namespace

KC_StaffPlaySpec::KC_StaffPlaySpec(int16_t route) {
    for (KC_LayerPlaySpec& entry : entries_) entry.route = route;
    SetAllPlayFlags();
}

bool KC_StaffPlaySpec::Load(int16_t staff) {
    KC_StaffPlayData stored;
    if (LoadArrayFromOthers(kStaffPlaybackTag, uint16_t(staff), 0, &stored, sizeof stored) != sizeof stored)
        return false;
    for (int i = 0; i < kPlayEntries; ++i) {
        const KC_StaffPlayData::Group& group = stored.groups[i];
        KC_LayerPlaySpec& entry = entries_[KC_StaffPlayData::kOrder[i]] = {};
        entry.route = group.route, entry.playFlags = group.playFlags;
        entry.control.value = group.volume, entry.control.flags = group.volumeFlags;
    }
    return true;
}

void KC_StaffPlaySpec::Save(int16_t staff) const {
    KC_StaffPlayData stored;
    for (int i = 0; i < kPlayEntries; ++i) {
        const KC_LayerPlaySpec& entry = entries_[KC_StaffPlayData::kOrder[i]];
        stored.groups[i] = {entry.route, entry.control.value, entry.control.flags, entry.playFlags};
    }
    SaveArrayToOthers(kStaffPlaybackTag, uint16_t(staff), 0, &stored, sizeof stored);
}

KC_StaffPlaySpec KC_StaffPlaySpec::of_staff(int16_t staff) {
    KC_StaffPlaySpec spec(kNoRoute);
    spec.Load(staff);
    return spec;
}

void SaveStaffPlayback(int16_t staff, const PlayedThrough (&entries)[kPlayEntries]) {
    KC_StaffPlaySpec spec;
    for (int i = 0; i < kPlayEntries; ++i) {
        spec.SetOutputRoute(i, entries[i].instrument);
        spec.SetPlay(i, entries[i].plays);
        spec.SetSolo(i, entries[i].solo);
    }
    spec.Save(staff);
}

void KC_StaffPlaySpec::SetOutputRoute(int index, int16_t route) {
    if (has(index)) entries_[index].route = route;
}
void KC_StaffPlaySpec::SetVelocity(int index, int16_t value) {
    if (has(index)) entries_[index].control.value = value;
}
void KC_StaffPlaySpec::SetPlay(int index, bool on) {
    if (has(index)) set_bits(entries_[index].playFlags, KC_LayerPlaySpec::kPlays, on);
}
void KC_StaffPlaySpec::SetSolo(int index, bool on) {
    if (has(index)) set_bits(entries_[index].playFlags, KC_LayerPlaySpec::kSolo, on);
}

bool KC_StaffPlaySpec::GetAnySolo() const {
    return std::ranges::any_of(
        entries_, [](const KC_LayerPlaySpec& entry) { return entry.playFlags & KC_LayerPlaySpec::kSolo; });
}

void KC_StaffPlaySpec::SetAllPlayFlags() {
    for (int index = 0; index < kPlayEntries; ++index) SetPlay(index, true);
}

// ---- Audio tracks

bool KC_AudioPlaySpec::Load(int16_t staff) {
    KC_AudioPlayData stored;
    if (!LoadOther(kAudioPlaybackTag, uint16_t(staff), 0, &stored)) return false;
    level = stored.level, pan = stored.pan;
    play = stored.playFlags & KC_LayerPlaySpec::kPlays;
    solo = stored.playFlags & KC_LayerPlaySpec::kSolo;
    return true;
}

void KC_AudioPlaySpec::Save(int16_t staff) const {
    KC_AudioPlayData stored{.level = level, .pan = pan};
    set_bits(stored.playFlags, KC_LayerPlaySpec::kPlays, play);
    set_bits(stored.playFlags, KC_LayerPlaySpec::kSolo, solo);
    SaveOther(kAudioPlaybackTag, uint16_t(staff), 0, &stored);
}

// ---- Slots

uint16_t PlaybackStaffList() { return INSTUSED::Exist(kStudioStaves, 0) ? kStudioStaves : kScoreStaves; }

std::vector<PlaybackSlot> PlaybackSlots() {
    const IULIST list(PlaybackStaffList());
    std::vector<PlaybackSlot> slots;
    for (int32_t i = first_playback_slot(list.list_number()) - 1; i < list.count(); ++i)
        slots.push_back({list[i].staff, list[i].GetIUTrackType()});
    return slots;
}

PlaybackSlot GetPlaybackSlot(int16_t slot) {
    const uint16_t list = PlaybackStaffList();
    INSTUSED record;
    if (slot < 0 || !record.Load(list, int16_t(slot + first_playback_slot(list) - 1))) return {};
    return {record.staff, record.GetIUTrackType()};
}

int16_t PlaybackSlotOfStaff(int16_t staff) {
    const uint16_t list = PlaybackStaffList();
    return int16_t(GetIUSlotFromInst(list, staff) - first_playback_slot(list));
}

int16_t GetVirtualChannel(int16_t staff, int16_t layer) {
    if (layer < 0 || layer >= kLayers) return -1;
    OUTPUTCHANNEL output;
    const int16_t route = KC_StaffPlaySpec::of_staff(staff).GetOutputRoute(layer);
    if (route < 0 || !output.LoadOUTPUTCHANNEL(int16_t(route + 1))) return -1;
    return output.virtChan >= 0 && output.virtChan < kVirtualChannels ? output.virtChan : -1;
}

bool PlaysDrums(int16_t staff) {
    const int16_t channel = GetVirtualChannel(staff, 0);
    return channel >= 0 && channel % kChannelsOfDevice == kDrumChannel;
}
