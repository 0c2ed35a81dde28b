#pragma once

#include <vector>

#include "engine/records/region.h"
#include "engine/score/time/regions.h"

struct MIDIACTION;
struct MidiSelection;

// A measure of all that an edit covers.
struct EditedMeasure {
    TMXREGION region;  // only what is selected of this measure
    MeasureSpan span;  // the same
    ODU first, end;    // and as positions of its music; nothing new stands at `end`
    ODU offset;        // from the start of all that is edited to that of this measure
    ODU duration;      // of all that is edited

    const MidiSelection* selection = nullptr;

    // Whether an event there is edited.
    bool holds(ODU position) const;
    bool holds_note(int32_t entry, int16_t id) const;
    int16_t measure() const { return region.start.measure; }
    ODU since_start(ODU position) const { return offset + position; }
};
std::vector<EditedMeasure> MeasuresToEdit(const TMXREGION& region, const MidiSelection* selection);

struct NewMidiValue {
    ODU position;
    int32_t value = 0;
};
// What Set To, or a Scale in values, puts into a measure.
std::vector<NewMidiValue> NewMidiValues(const MIDIACTION& action, const EditedMeasure& where);
