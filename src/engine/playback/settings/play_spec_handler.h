#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/playback/notices.h"
#include "engine/playback/settings/channel_play_spec.h"
#include "engine/playback/settings/output_channels.h"
#include "engine/playback/settings/record_settings.h"
#include "engine/playback/settings/staff_play_spec.h"

// What is answered in the place of a value.
inline constexpr int16_t kNoPlayValue = -1;     // no instrument, or nothing that has such a setting
inline constexpr int16_t kMixedPlayValue = -2;  // the entries disagree
inline constexpr int16_t kRecordsNothing = -3;  // chords and expressions have no record channel

// Of mute, solo and record buttons.
enum PlayButtonState : int16_t {
    kButtonOff = 0,
    kAllMuted = 1,
    kSomeMuted = 2,
    kAllSolo = 4,
    kSomeSolo = 5,
    kRecords = 6,
    kSomeLayerRecords = 7,
    kRecordsAsCurrentLayer = 8,
    kIsNoLayer = 9,
};

// Through this the windows read and change the current document's playback settings. It answers from the
// records, so undo and other documents need no care. A change is one undoable step, is heard at once while
// music plays, and is told by notices::play_setting_changed.
//
// A slot is one of PlaybackSlots, an entry a PlayEntry or kWholeStaff, an instrument a route. Volume, pan and
// reverb, told apart by their PlayController, belong to virtual channels: those of a staff or a layer are
// those of its instruments' channels.
class KC_PlaySpecHandler {
public:
    static constexpr int16_t kWholeStaff = PlaySettingChange::kWholeStaff;

    // Anything may have changed.
    void Init() const;

    int16_t CountSlots() const { return int16_t(PlaybackSlots().size()); }
    IU_TRACK_TYPE GetIUTrackType(int16_t slot) const { return GetPlaybackSlot(slot).track; }
    int16_t GetStaffNumFromStaffIndex(int16_t slot) const { return GetPlaybackSlot(slot).staff; }
    std::string GetName(int16_t slot) const;

    // ---- The master. Setting a level or the type also switches it on.

    bool GetGlobalVolOn() const { return KC_GlobalPlaySpec::of_document().volume.is_on(); }
    int16_t GetGlobalVolLevel() const { return KC_GlobalPlaySpec::of_document().volume.value; }
    bool GetGlobalRevOn() const { return KC_GlobalPlaySpec::of_document().reverb.is_on(); }
    int16_t GetGlobalRevLevel() const { return KC_GlobalPlaySpec::of_document().reverb.value; }
    int16_t GetGlobalRevType() const { return KC_GlobalPlaySpec::of_document().reverb_type(); }
    void SetGlobalVolOn(bool on) const;
    void SetGlobalVolLevel(int16_t level) const;
    void SetGlobalRevOn(bool on) const;
    void SetGlobalRevLevel(int16_t level) const;
    void SetGlobalRevType(int16_t type) const;

    // ---- Virtual channels. Setting a level also switches it on.

    bool GetChannelOn(int16_t channel, PlayController which) const;
    int16_t GetChannelLevel(int16_t channel, PlayController which) const;
    void SetChannelOn(int16_t channel, PlayController which, bool on) const;
    void SetChannelLevel(int16_t channel, PlayController which, int16_t level) const;
    void NotifyChannelUsers(int16_t channel, uint8_t controller) const;
    void NotifyUsersAllChannels(uint8_t controller) const;

    // ---- Instruments. One that doesn't exist has channel 0 and no patch.

    TMX_PATCH GetInstPatch(int16_t instrument) const;
    int16_t GetInstVirtChannel(int16_t instrument) const;
    void SetInstPatch(int16_t instrument, const TMX_PATCH& patch) const;
    void SetInstVirtChannel(int16_t instrument, int channel) const;  // for the next run

    // ---- Staves, or single entries of them. An audio track has its own volume, pan, mute and solo.

    int16_t GetStaffInstNum(int16_t slot, int16_t entry = kWholeStaff) const;
    int16_t GetStaffVirtChannel(int16_t slot, int16_t entry = kWholeStaff) const;
    int16_t GetStaffPatch(int16_t slot, TMX_PATCH& patch,
                          int16_t entry = kWholeStaff) const;  // 0 with a patch
    void SetStaffInstNum(int16_t slot, int16_t instrument, int16_t entry = kWholeStaff) const;

    int16_t GetStaffOn(int16_t slot, PlayController which, int16_t entry = kWholeStaff) const;  // 1 if any is
    int16_t GetStaffLevel(int16_t slot, PlayController which, int16_t entry = kWholeStaff) const;
    void SetStaffOn(int16_t slot, PlayController which, bool on, int16_t entry = kWholeStaff) const;
    void SetStaffLevel(int16_t slot, PlayController which, int16_t level, int16_t entry = kWholeStaff) const;

    // Toggling what is mixed switches it off.
    PlayButtonState GetStaffMute(int16_t slot, int16_t entry = kWholeStaff) const;
    PlayButtonState GetStaffSolo(int16_t slot, int16_t entry = kWholeStaff) const;
    void SetStaffMute(int16_t slot, bool on, int16_t entry = kWholeStaff) const;
    void SetStaffSolo(int16_t slot, bool on, int16_t entry = kWholeStaff) const;
    void ToggleStaffMute(int16_t slot, int16_t entry) const;
    void ToggleStaffSolo(int16_t slot, int16_t entry) const;

    PlayButtonState GetGlobalMute() const;
    PlayButtonState GetGlobalSolo() const;
    bool ScanForSolo() const { return GetGlobalSolo() != kButtonOff; }
    void SetAllStavesMute(bool on) const;
    void SetAllStavesSolo(bool on) const;
    void ToggleGlobalMute() const { SetAllStavesMute(GetGlobalMute() == kButtonOff); }
    void ToggleGlobalSolo() const { SetAllStavesSolo(GetGlobalSolo() == kButtonOff); }

    // ---- Recording; see SplitType. These aren't undone.

    bool GetStaffRecord(int16_t slot, int16_t layer = kWholeStaff) const;
    void SetStaffRecord(int16_t slot, bool on) const;
    // A staff records as a whole or by layers, never both.
    void ToggleStaffRecord(int16_t slot, int16_t layer) const;
    PlayButtonState DeriveStaffRecordSetting(int16_t slot) const;
    PlayButtonState DeriveLayerRecordSetting(int16_t slot, int16_t layer) const;
    int16_t GetRecordVirtChannel(int16_t slot, int16_t entry) const;
    void SetRecordVirtChannel(int16_t slot, int16_t entry, int16_t channel) const;

    PlayButtonState GetTapTempoStaffRecord() const;
    void SetTapTempoStaffRecord(bool on) const;
    void ToggleTapTempoStaffRecord() const;
    // After SplitType was set: whether the windows had to change.
    bool UpdateChangeSplitType(SPLIT_TYPE before) const;

    // ---- The same under the names of the single settings

    bool GetChannelVolOn(int16_t c) const { return GetChannelOn(c, kVolumeController); }
    int16_t GetChannelVolLevel(int16_t c) const { return GetChannelLevel(c, kVolumeController); }
    void SetChannelVolOn(int16_t c, bool on) const { SetChannelOn(c, kVolumeController, on); }
    void SetChannelVolLevel(int16_t c, int16_t to) const { SetChannelLevel(c, kVolumeController, to); }
    int16_t GetStaffVolOn(int16_t slot) const { return GetStaffOn(slot, kVolumeController); }
    int16_t GetStaffVolLevel(int16_t slot) const { return GetStaffLevel(slot, kVolumeController); }
    void SetStaffVolOn(int16_t slot, bool on) const { SetStaffOn(slot, kVolumeController, on); }
    void SetStaffVolLevel(int16_t slot, int16_t to) const { SetStaffLevel(slot, kVolumeController, to); }
    bool GetChannelPanOn(int16_t c) const { return GetChannelOn(c, kPanController); }
    int16_t GetChannelPanLevel(int16_t c) const { return GetChannelLevel(c, kPanController); }
    void SetChannelPanOn(int16_t c, bool on) const { SetChannelOn(c, kPanController, on); }
    void SetChannelPanLevel(int16_t c, int16_t to) const { SetChannelLevel(c, kPanController, to); }
    int16_t GetStaffPanOn(int16_t slot) const { return GetStaffOn(slot, kPanController); }
    int16_t GetStaffPanLevel(int16_t slot) const { return GetStaffLevel(slot, kPanController); }
    void SetStaffPanOn(int16_t slot, bool on) const { SetStaffOn(slot, kPanController, on); }
    void SetStaffPanLevel(int16_t slot, int16_t to) const { SetStaffLevel(slot, kPanController, to); }
    bool GetChannelRevOn(int16_t c) const { return GetChannelOn(c, kReverbController); }
    int16_t GetChannelRevLevel(int16_t c) const { return GetChannelLevel(c, kReverbController); }
    void SetChannelRevLevel(int16_t c, int16_t to) const { SetChannelLevel(c, kReverbController, to); }
    int16_t GetStaffRevOn(int16_t slot) const { return GetStaffOn(slot, kReverbController); }
    int16_t GetStaffRevLevel(int16_t slot) const { return GetStaffLevel(slot, kReverbController); }
    void SetStaffRevLevel(int16_t slot, int16_t to) const { SetStaffLevel(slot, kReverbController, to); }

private:
    void set_record(int16_t slot, int16_t layer, bool on) const;
};

inline constexpr KC_PlaySpecHandler gPlaySpecHandler;

// The settings as they are at one moment, to outlast an edit that is taken back.
class KC_PlaySpecDataSaver {
public:
    void ReadData();
    // One undoable step, of which no window is told. With `levels_only` audio tracks keep their mute and
    // solo.
    void RestoreData(bool levels_only) const;

private:
    template <class Record>
    using Numbered = std::vector<std::pair<int16_t, Record>>;

    bool taken_ = false;
    KC_GlobalPlaySpec master_;
    Numbered<KC_StaffPlaySpec> staves_;
    Numbered<KC_AudioPlaySpec> audio_tracks_;
    Numbered<OUTPUTCHANNEL> outputs_;
    std::vector<KC_ChannelPlaySpec> channels_;
};
