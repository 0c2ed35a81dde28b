#include "engine/playback/settings/play_spec_handler.h"

#include <algorithm>

#include "engine/playback/run/play_state.h"
#include "engine/store/notices.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/undo_change_log.h"
#include "engine/text/staff_names.h"
#include "engine/utility/texts/texts.h"
#include "texts/4600-edits.h"

namespace {

using Change = PlaySettingChange;

int32_t undo_name_of(PlayController which) {
    return which == kVolumeController ? kUndoVolume : which == kPanController ? kUndoPan : kUndoReverb;
}

bool is_virtual_channel(int channel) { return channel >= 0 && channel < kVirtualChannels; }

// Those that an entry, or kWholeStaff, stands for.
std::vector<int16_t> entries_of(int16_t entry) {
    if (entry == Change::kWholeStaff) return {0, 1, 2, 3, kChordsEntry, kExpressionsEntry};
    return entry >= 0 && entry < kPlayEntries ? std::vector{entry} : std::vector<int16_t>();
}

// Of those entries that have one.
std::vector<int16_t> instruments_of(int16_t slot, int16_t entry) {
    const PlaybackSlot place = GetPlaybackSlot(slot);
    if (place.track != kStaffTrack) return {};
    const auto spec = KC_StaffPlaySpec::of_staff(place.staff);
    std::vector<int16_t> instruments;
    for (const int16_t one : entries_of(entry))
        if (spec.GetOutputRoute(one) >= 0) instruments.push_back(spec.GetOutputRoute(one));
    return instruments;
}

template <class Value>
int16_t common_value(const std::vector<int16_t>& instruments, Value value) {
    if (instruments.empty()) return kNoPlayValue;
    const int16_t first = value(instruments[0]);
    return std::ranges::all_of(instruments, [&](int16_t one) { return value(one) == first; })
               ? first
               : kMixedPlayValue;
}

// Tells of each staff that plays through such an instrument; where only some entries do, of those first.
template <class Concerns>
void tell_users(Change change, Concerns concerns) {
    for (change.slot = 0; GetPlaybackSlot(change.slot).staff; ++change.slot) {
        if (std::ranges::none_of(instruments_of(change.slot, Change::kWholeStaff), concerns)) continue;
        if (gPlaySpecHandler.GetStaffInstNum(change.slot) == kMixedPlayValue)
            for (change.entry = 0; change.entry < kPlayEntries; ++change.entry)
                if (std::ranges::any_of(instruments_of(change.slot, change.entry), concerns))
                    notices::play_setting_changed(change);
        change.entry = Change::kWholeStaff;
        notices::play_setting_changed(change);
    }
}

OUTPUTCHANNEL output_of(int16_t instrument) {
    OUTPUTCHANNEL output;
    output.LoadOUTPUTCHANNEL(int16_t(instrument + 1));
    return output;
}

template <class Alter>
void change_master(Alter alter) {
    const auto before = KC_GlobalPlaySpec::of_document();
    KC_GlobalPlaySpec master = before;
    alter(master);
    if (master == before) return;
    const bool is_volume = master.volume != before.volume;
    Edit edit(is_volume ? kUndoVolume : kUndoReverb);
    master.Save();
    edit.end();
    const bool reverb_begins = !before.reverb.is_on();
    if (is_volume) {
        PlayState.UpdateMasterPlaySpec(kVolumeController);
    } else if (master.reverb.is_on()) {
        if (reverb_begins || master.pan != before.pan) PlayState.UpdateMasterPlaySpec(kReverbTypeController);
        if (master.reverb != before.reverb) PlayState.UpdateMasterPlaySpec(kReverbLevelController);
    }
    notices::play_setting_changed({is_volume ? Change::kMasterVolume : Change::kMasterReverb});
}

template <class Alter>
void change_channel(int16_t channel, PlayController which, Alter alter) {
    const KC_ChannelPlaySpec before{uint16_t(channel)};
    KC_ChannelPlaySpec spec = before;
    if (is_virtual_channel(channel) && spec.control(which)) alter(*spec.control(which));
    if (spec == before) return;
    Edit edit(undo_name_of(which));
    spec.Save();
    edit.end();
    PlayState.UpdateChannelPlaySpec(channel, which);
    gPlaySpecHandler.NotifyChannelUsers(channel, which);
}

// `of_entry(spec, entry)` changes a staff, `of_track(spec)` an audio track.
template <class OfEntry, class OfTrack>
void change_slot(int32_t undo_name, Change change, OfEntry of_entry, OfTrack of_track) {
    const PlaybackSlot place = GetPlaybackSlot(change.slot);
    if (!place.staff) return;
    Edit edit(undo_name);
    if (KC_AudioPlaySpec track; place.track == kAudioTrack) {
        track.Load(place.staff);
        of_track(track);
        track.Save(place.staff);
    } else {
        auto spec = KC_StaffPlaySpec::of_staff(place.staff);
        for (const int16_t entry : entries_of(change.entry)) of_entry(spec, entry);
        spec.Save(place.staff);
    }
    edit.end();
    PlayState.UpdateStaffPlaySpec(change.slot);
    notices::play_setting_changed(change);
}

// Of an audio track: null for what it doesn't have.
int16_t* track_level(KC_AudioPlaySpec& track, PlayController which) {
    return which == kVolumeController ? &track.level : which == kPanController ? &track.pan : nullptr;
}

// Mute and solo work alike.
struct PlayButton {
    bool is_solo;
    int32_t undo_name;
    Change::Kind of_staff, of_all;
    PlayButtonState all, some;

    PlayButtonState state(int16_t slot, int16_t entry) const {
        const PlaybackSlot place = GetPlaybackSlot(slot);
        if (KC_AudioPlaySpec track; place.track != kStaffTrack) {
            track.Load(place.staff);
            return (is_solo ? track.solo : !track.play) ? all : kButtonOff;
        }
        const auto spec = KC_StaffPlaySpec::of_staff(place.staff);
        const std::vector<int16_t> entries = entries_of(entry);
        const auto on = std::ranges::count_if(
            entries, [&](int16_t one) { return is_solo ? spec.GetSolo(one) : !spec.GetPlay(one); });
        return on == 0 ? kButtonOff : on == std::ssize(entries) ? all : some;
    }

    PlayButtonState state_of_all() const {
        const PlayButtonState first = state(0, Change::kWholeStaff);
        for (int16_t slot = 1; GetPlaybackSlot(slot).staff; ++slot)
            if (state(slot, Change::kWholeStaff) != first) return some;
        return first;
    }

    void set(int16_t slot, int16_t entry, bool on) const {
        change_slot(
            undo_name, {of_staff, slot, entry},
            [&](KC_StaffPlaySpec& spec, int16_t one) {
                is_solo ? spec.SetSolo(one, on) : spec.SetPlay(one, !on);
            },
            [&](KC_AudioPlaySpec& track) { is_solo ? track.solo = on : track.play = !on; });
    }

    void toggle(int16_t slot, int16_t entry) const {
        set(slot, entry, state(slot, entry) == kButtonOff);
        notices::play_setting_changed({of_all});
    }

    void set_all(bool on) const {
        Edit edit(undo_name);
        for (int16_t slot = 0; GetPlaybackSlot(slot).staff; ++slot) set(slot, Change::kWholeStaff, on);
        edit.end();
        notices::play_setting_changed({of_all});
    }
};
constexpr PlayButton kMuteButton{false, kUndoMute, Change::kMute, Change::kMasterMute, kAllMuted, kSomeMuted};
constexpr PlayButton kSoloButton{true, kUndoSolo, Change::kSolo, Change::kMasterSolo, kAllSolo, kSomeSolo};

const Listener kSettingsFollowUndo(notices::records_restored, Turn::kPalettes, [] {
    if (!gUndoRedoChangeLog.NeedResetInstrumentList()) return;
    PlayState.UpdateAllPlaySpecs();
    gPlaySpecHandler.Init();
});

}  // namespace

void KC_PlaySpecHandler::Init() const { notices::play_setting_changed({Change::kEverything}); }

std::string KC_PlaySpecHandler::GetName(int16_t slot) const {
    const PlaybackSlot place = GetPlaybackSlot(slot);
    return place.staff ? GetStaffName(place.staff, 0, place.track) : std::string();
}

// ---- The master

void KC_PlaySpecHandler::SetGlobalVolOn(bool on) const {
    change_master([=](KC_GlobalPlaySpec& master) { master.volume.set_on(on); });
}
void KC_PlaySpecHandler::SetGlobalVolLevel(int16_t level) const {
    change_master(
        [=](KC_GlobalPlaySpec& master) { master.volume.set_on(true), master.volume.value = level; });
}
void KC_PlaySpecHandler::SetGlobalRevOn(bool on) const {
    change_master([=](KC_GlobalPlaySpec& master) { master.reverb.set_on(on); });
}
void KC_PlaySpecHandler::SetGlobalRevLevel(int16_t level) const {
    level = std::clamp<int16_t>(level, 0, kHighestMidiValue);
    change_master(
        [=](KC_GlobalPlaySpec& master) { master.reverb.set_on(true), master.reverb.value = level; });
}
void KC_PlaySpecHandler::SetGlobalRevType(int16_t type) const {
    change_master([=](KC_GlobalPlaySpec& master) { master.reverb.set_on(true), master.pan.value = type; });
}

// ---- Virtual channels

bool KC_PlaySpecHandler::GetChannelOn(int16_t channel, PlayController which) const {
    KC_ChannelPlaySpec spec{uint16_t(channel)};
    return spec.control(which) && spec.control(which)->is_on();
}

int16_t KC_PlaySpecHandler::GetChannelLevel(int16_t channel, PlayController which) const {
    KC_ChannelPlaySpec spec{uint16_t(channel)};
    return spec.control(which) ? spec.control(which)->value : kNoPlayValue;
}

void KC_PlaySpecHandler::SetChannelOn(int16_t channel, PlayController which, bool on) const {
    change_channel(channel, which, [=](KC_MIDIControl& control) { control.set_on(on); });
}

void KC_PlaySpecHandler::SetChannelLevel(int16_t channel, PlayController which, int16_t level) const {
    change_channel(channel, which,
                   [=](KC_MIDIControl& control) { control.set_on(true), control.value = level; });
}

void KC_PlaySpecHandler::NotifyChannelUsers(int16_t channel, uint8_t controller) const {
    tell_users({.kind = Change::kChannelSpec, .controller = controller},
               [&](int16_t instrument) { return GetInstVirtChannel(instrument) == channel; });
}

void KC_PlaySpecHandler::NotifyUsersAllChannels(uint8_t controller) const {
    tell_users({.kind = Change::kChannelSpec, .controller = controller}, [](int16_t) { return true; });
}

// ---- Instruments

TMX_PATCH KC_PlaySpecHandler::GetInstPatch(int16_t instrument) const { return output_of(instrument).patch; }
int16_t KC_PlaySpecHandler::GetInstVirtChannel(int16_t instrument) const {
    return output_of(instrument).virtChan;
}

void KC_PlaySpecHandler::SetInstPatch(int16_t instrument, const TMX_PATCH& patch) const {
    const OUTPUTCHANNEL before = output_of(instrument);
    if (instrument < 0 || instrument >= kRoutes || patch == before.patch) return;
    Edit edit(kUndoPatch);
    InstrumentRecords::StoreInstSettings(instrument, before.virtChan, patch);
    edit.end();
    PlayState.UpdateChannelPatch(before.virtChan, patch);
    tell_users({Change::kStaffPatch}, [=](int16_t used) { return used == instrument; });
    notices::play_setting_changed({Change::kInstPatch});
}

void KC_PlaySpecHandler::SetInstVirtChannel(int16_t instrument, int channel) const {
    const OUTPUTCHANNEL before = output_of(instrument);
    if (instrument < 0 || instrument >= kRoutes || !is_virtual_channel(channel) || channel == before.virtChan)
        return;
    Edit edit(kUndoChannel);
    InstrumentRecords::StoreInstSettings(instrument, int16_t(channel), before.patch);
    edit.end();
    tell_users({Change::kStaffVirtChannel}, [=](int16_t used) { return used == instrument; });
    notices::play_setting_changed({Change::kInstVirtChannel});
}

// ---- Staves

// Entries without an instrument count as a difference only behind the first that has one.
int16_t KC_PlaySpecHandler::GetStaffInstNum(int16_t slot, int16_t entry) const {
    const PlaybackSlot place = GetPlaybackSlot(slot);
    if (place.track != kStaffTrack) return kNoPlayValue;
    const auto spec = KC_StaffPlaySpec::of_staff(place.staff);
    int16_t common = kNoPlayValue;
    for (const int16_t one : entries_of(entry)) {
        const int16_t instrument = std::max(spec.GetOutputRoute(one), kNoPlayValue);
        if (common != kNoPlayValue && instrument != common) return kMixedPlayValue;
        common = instrument;
    }
    return common;
}

int16_t KC_PlaySpecHandler::GetStaffVirtChannel(int16_t slot, int16_t entry) const {
    return common_value(instruments_of(slot, entry), [&](int16_t one) { return GetInstVirtChannel(one); });
}

int16_t KC_PlaySpecHandler::GetStaffPatch(int16_t slot, TMX_PATCH& patch, int16_t entry) const {
    const std::vector<int16_t> instruments = instruments_of(slot, entry);
    if (!instruments.empty()) patch = GetInstPatch(instruments[0]);
    return common_value(instruments, [&](int16_t one) { return int16_t(GetInstPatch(one) != patch); });
}

void KC_PlaySpecHandler::SetStaffInstNum(int16_t slot, int16_t instrument, int16_t entry) const {
    if (GetIUTrackType(slot) != kStaffTrack) return;
    change_slot(
        kUndoInstrument, {Change::kStaffInst, slot, entry},
        [=](KC_StaffPlaySpec& spec, int16_t one) { spec.SetOutputRoute(one, instrument); },
        [](KC_AudioPlaySpec&) {});
}

int16_t KC_PlaySpecHandler::GetStaffOn(int16_t slot, PlayController which, int16_t entry) const {
    if (KC_AudioPlaySpec track; GetIUTrackType(slot) == kAudioTrack)
        return track_level(track, which) ? 1 : kNoPlayValue;
    const int16_t on = common_value(instruments_of(slot, entry), [&](int16_t one) {
        return int16_t(GetChannelOn(GetInstVirtChannel(one), which));
    });
    return on == kMixedPlayValue ? 1 : on;
}

int16_t KC_PlaySpecHandler::GetStaffLevel(int16_t slot, PlayController which, int16_t entry) const {
    if (KC_AudioPlaySpec track; GetIUTrackType(slot) == kAudioTrack) {
        track.Load(GetStaffNumFromStaffIndex(slot));
        return track_level(track, which) ? *track_level(track, which) : kNoPlayValue;
    }
    return common_value(instruments_of(slot, entry),
                        [&](int16_t one) { return GetChannelLevel(GetInstVirtChannel(one), which); });
}

void KC_PlaySpecHandler::SetStaffOn(int16_t slot, PlayController which, bool on, int16_t entry) const {
    Edit edit(undo_name_of(which));
    for (const int16_t one : instruments_of(slot, entry)) SetChannelOn(GetInstVirtChannel(one), which, on);
    edit.end();
}

void KC_PlaySpecHandler::SetStaffLevel(int16_t slot, PlayController which, int16_t level,
                                       int16_t entry) const {
    Edit edit(undo_name_of(which));
    for (const int16_t one : instruments_of(slot, entry))
        SetChannelLevel(GetInstVirtChannel(one), which, level);
    if (KC_AudioPlaySpec any; GetIUTrackType(slot) == kAudioTrack && track_level(any, which))
        change_slot(
            undo_name_of(which), {Change::kChannelSpec, slot, kWholeStaff, which},
            [](KC_StaffPlaySpec&, int16_t) {},
            [=](KC_AudioPlaySpec& track) { *track_level(track, which) = level; });
    edit.end();
}

PlayButtonState KC_PlaySpecHandler::GetStaffMute(int16_t slot, int16_t entry) const {
    return kMuteButton.state(slot, entry);
}
PlayButtonState KC_PlaySpecHandler::GetStaffSolo(int16_t slot, int16_t entry) const {
    return kSoloButton.state(slot, entry);
}
void KC_PlaySpecHandler::SetStaffMute(int16_t slot, bool on, int16_t entry) const {
    kMuteButton.set(slot, entry, on);
}
void KC_PlaySpecHandler::SetStaffSolo(int16_t slot, bool on, int16_t entry) const {
    kSoloButton.set(slot, entry, on);
}
void KC_PlaySpecHandler::ToggleStaffMute(int16_t slot, int16_t entry) const {
    kMuteButton.toggle(slot, entry);
}
void KC_PlaySpecHandler::ToggleStaffSolo(int16_t slot, int16_t entry) const {
    kSoloButton.toggle(slot, entry);
}
PlayButtonState KC_PlaySpecHandler::GetGlobalMute() const { return kMuteButton.state_of_all(); }
PlayButtonState KC_PlaySpecHandler::GetGlobalSolo() const { return kSoloButton.state_of_all(); }
void KC_PlaySpecHandler::SetAllStavesMute(bool on) const { kMuteButton.set_all(on); }
void KC_PlaySpecHandler::SetAllStavesSolo(bool on) const { kSoloButton.set_all(on); }

// ---- Keeping all of it

void KC_PlaySpecDataSaver::ReadData() {
    *this = {};
    master_ = KC_GlobalPlaySpec::of_document();
    for (const PlaybackSlot slot : PlaybackSlots())
        if (slot.track == kAudioTrack)
            audio_tracks_.emplace_back(slot.staff, KC_AudioPlaySpec()).second.Load(slot.staff);
        else
            staves_.emplace_back(slot.staff, KC_StaffPlaySpec::of_staff(slot.staff));
    for (int16_t route = 0; route < kRoutes; ++route) {
        const auto plays_through = [route](const auto& staff) {
            for (int entry = 0; entry < kSoundingEntries; ++entry)
                if (staff.second.GetOutputRoute(entry) == route) return true;
            return false;
        };
        OUTPUTCHANNEL output;
        if (std::ranges::none_of(staves_, plays_through) || !output.LoadOUTPUTCHANNEL(int16_t(route + 1)))
            continue;
        outputs_.emplace_back(int16_t(route + 1), output);
        if (KC_ChannelPlaySpec channel;
            is_virtual_channel(output.virtChan) && channel.Load(uint16_t(output.virtChan)))
            channels_.push_back(channel);
    }
    taken_ = true;
}

void KC_PlaySpecDataSaver::RestoreData(bool levels_only) const {
    if (!taken_) return;
    Edit edit(kUndoNamePlayback);
    for (const auto& [staff, spec] : staves_) spec.Save(staff);
    for (const auto& [staff, kept] : audio_tracks_) {
        KC_AudioPlaySpec track = kept;
        if (levels_only) (track = {}).Load(staff);
        track.level = kept.level, track.pan = kept.pan;
        track.Save(staff);
    }
    for (const auto& [number, output] : outputs_) output.SaveOUTPUTCHANNEL(number);
    for (const KC_ChannelPlaySpec& channel : channels_) channel.Save();
    master_.Save();
    edit.end();
}
