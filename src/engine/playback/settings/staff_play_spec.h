#pragma once

#include <cstdint>
#include <vector>

#include "engine/playback/settings/midi_control.h"
#include "engine/score/staves/staff_record.h"

// What of a staff has an instrument of its own. The layers are 0 to 3.
enum PlayEntry : int16_t {
    kChordsEntry = 4,       // the staff's own
    kExpressionsEntry = 5,  // and MIDI data
    kPlayEntries = 6,
    kSoundingEntries = 5,  // those before this have their channels set up
};

inline constexpr int16_t kNoRoute = -1;

struct KC_LayerPlaySpec {
    static constexpr int16_t kPlays = 1, kSolo = 2;

    int16_t route = kNoRoute;
    KC_MIDIControl control{kUnityLevel, true, false};
    int16_t playFlags = 0;
    bool operator==(const KC_LayerPlaySpec&) const = default;
};

// Through which instruments a staff plays. An index is a PlayEntry; any other reads as a new entry, and
// setting it does nothing.
class KC_StaffPlaySpec {
public:
    KC_StaffPlaySpec() = default;  // nothing plays
    explicit KC_StaffPlaySpec(int16_t route);
    bool operator==(const KC_StaffPlaySpec&) const = default;

    // False, and nothing changes, without a whole record.
    bool Load(int16_t staff);
    void Save(int16_t staff) const;
    // A staff without a record has no instruments, and isn't muted.
    static KC_StaffPlaySpec of_staff(int16_t staff);

    int16_t GetOutputRoute(int index) const { return entry(index).route; }
    void SetOutputRoute(int index, int16_t route);
    int16_t GetVelocity(int index) const { return entry(index).control.value; }
    void SetVelocity(int index, int16_t value);
    bool GetPlay(int index) const { return entry(index).playFlags & KC_LayerPlaySpec::kPlays; }
    void SetPlay(int index, bool on);
    bool GetSolo(int index) const { return entry(index).playFlags & KC_LayerPlaySpec::kSolo; }
    void SetSolo(int index, bool on);
    bool GetAnySolo() const;
    void SetAllPlayFlags();

private:
    static bool has(int index) { return index >= 0 && index < kPlayEntries; }
    KC_LayerPlaySpec entry(int index) const { return has(index) ? entries_[index] : KC_LayerPlaySpec(); }

    KC_LayerPlaySpec entries_[kPlayEntries];
};

// The settings of an audio track, under its staff's number.
struct KC_AudioPlaySpec {
    bool play = true, solo = false;
    int16_t level = 0, pan = kCentrePan;
    bool operator==(const KC_AudioPlaySpec&) const = default;

    bool Load(int16_t staff);  // false, and nothing changes, when there is none
    void Save(int16_t staff) const;
};

// The studio list; where the current part has none, its own staves.
uint16_t PlaybackStaffList();

// Playback counts its slots from 0: those of that list, behind the tap-tempo staff.
struct PlaybackSlot {
    int16_t staff = 0;  // 0: there is no such slot
    IU_TRACK_TYPE track = kAnyTrack;
};
std::vector<PlaybackSlot> PlaybackSlots();
PlaybackSlot GetPlaybackSlot(int16_t slot);
int16_t PlaybackSlotOfStaff(int16_t staff);  // below 0: none

// The virtual channel that a layer plays on, or -1.
int16_t GetVirtualChannel(int16_t staff, int16_t layer);
// Its keys are instruments, not pitches.
bool PlaysDrums(int16_t staff);
