#pragma once

#include <cstdint>

#include "engine/records/midi_patch.h"
#include "engine/records/units.h"
#include "platform/windows/menus.h"

// What the MIDI tool shows and edits: always one kind of data.
enum MidiView : platform::Command {
    kKeyVelocityView = platform::command("MIve"),
    kNoteDurationsView = platform::command("MIdu"),
    kContinuousDataView = platform::command("MIex"),
    kTempoView = platform::command("MIte"),
};

enum class MidiEditKind : int16_t { kSetTo = 1, kScale, kAdd, kPercent, kLimit, kAlterFeel, kRandomize };

// MIDIACTION::target: which of a note's performance data is edited.
enum MidiTarget : uint16_t { kStartOffsets = 1, kStopOffsets = 2, kVelocities = 4 };

// An edit of how the score is played, as its dialog describes it. Values are what a person sees: key
// velocities as they sound, patches from 0, wheels from 0 to 16,383, offsets in ODU, and tempos in hundredths
// of a beat a minute.
struct MIDIACTION {
    static constexpr int32_t kWhole = 10000;  // percentages count in hundredths

    MidiView view = kKeyVelocityView;
    MidiEditKind editKind = MidiEditKind::kSetTo;
    uint16_t target = 0;     // of notes
    int16_t status = 0;      // of continuous data, a MidiExprs::Status
    int16_t controller = 0;  // and its number
    TMX_PATCH patch = {};    // Set To for sounds

    bool percentMode = false;  // Scale and Alter Feel: the values are percentages of what is there
    // Set To, Add: the value, for durations that of the starts and that of the stops.
    // Scale: from the first to the second, new events lie `value3` apart. Limit: low and high.
    // Randomize: up to so much more or less. Alter Feel: first beats, other beats, subdivisions.
    int32_t value1 = 0, value2 = 0, value3 = 0;
    int32_t percent = kWhole;

    bool edits_notes() const { return view == kKeyVelocityView || view == kNoteDurationsView; }
    bool edits_wheel() const;
    // It lays new events in the place of those that are there.
    bool replaces_events() const;
    // It takes a share of each value.
    bool takes_share() const;
};

// Events and tempos have no beat and no feel.
bool HasMidiEdit(MidiView view, MidiEditKind kind);
// With the values that its dialog shows first.
MIDIACTION NewMidiAction(MidiView view, MidiEditKind kind, int16_t status = 0, int16_t controller = 0);

// The name of its step in the Edit menu.
int32_t MidiEditName(const MIDIACTION& action);
int32_t MidiClearName(MidiView view);
int32_t MidiMoveName(MidiView view);
bool IsMidiEditName(int32_t name);

// A value after any edit but Alter Feel, not yet held within its range. `at` is its time behind the start of
// all that is edited, `duration` how long that is.
int32_t ChangedMidiValue(const MIDIACTION& action, int32_t value, ODU at, ODU duration);
