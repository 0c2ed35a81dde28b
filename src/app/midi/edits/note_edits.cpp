#include "app/editing/mass_edit.h"
#include "app/midi/edits/edited_measure.h"
#include "app/midi/edits/measure_edits.h"
#include "app/midi/edits/midi_action.h"
#include "engine/playback/music/play_deltas.h"
#include "engine/records/bits.h"
#include "engine/records/entry_flags.h"
#include "engine/score/frames/frame.h"
#include "engine/score/performance/performance_data.h"
#include "engine/score/staves/staff_flags.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/options/option_variables.h"

namespace {

// One entry's notes are edited alike.
class NoteEdit {
public:
    NoteEdit(const MIDIACTION& action, const EditedMeasure& where, const TENTRY& entry, const TIMESIG& metre)
        : action_(action), where_(where), entry_(entry), metre_(metre) {}

    void apply(PERFDATA& data) const {
        const auto change = [](int16_t& field, int32_t value) { field = saturated<int16_t>(value); };
        const bool both =
            action_.editKind == MidiEditKind::kLimit || action_.editKind == MidiEditKind::kAlterFeel;
        const bool starts = action_.target & kStartOffsets, stops = action_.target & kStopOffsets;
        if (action_.editKind == MidiEditKind::kPercent) {
            if (starts) change(data.durationOffset, share_of_length(data));
        } else {
            if (starts) change(data.startOffset, changed(data.startOffset, entry_.elldur, action_));
            if (stops || (both && starts))
                change(data.durationOffset, changed(data.durationOffset, entry_.end(), stop_action()));
        }
        if (!(action_.target & kVelocities)) return;
        // Percentages that change with time count from when the note is heard.
        const bool as_heard = action_.editKind == MidiEditKind::kScale && action_.percentMode;
        const ODU when = entry_.elldur + ODU(as_heard ? data.startOffset : int16_t());
        change(data.velocityOffset, changed(data.velocityOffset + primeAMP, when, action_) - primeAMP);
    }

private:
    // Set To and Randomize have a value of its own for the stops.
    MIDIACTION stop_action() const {
        MIDIACTION action = action_;
        if (action.editKind == MidiEditKind::kSetTo || action.editKind == MidiEditKind::kRandomize)
            action.value1 = action.value2;
        return action;
    }

    int32_t changed(int32_t value, ODU position, const MIDIACTION& action) const {
        if (action.editKind == MidiEditKind::kAlterFeel) return altered(value, position);
        return ChangedMidiValue(action, value, where_.since_start(position), where_.duration);
    }

    int32_t altered(int32_t value, ODU position) const {
        ODU division;
        const BeatType type = GetBeatType(position, metre_, division);
        const int32_t amount = type == kFirstBeat      ? action_.value1
                               : type == kOtherBeat    ? action_.value2
                               : type == kBeatDivision ? action_.value3
                                                       : 0;
        if (amount == 0) return value;
        if (!action_.percentMode) return saturated<int32_t>(int64_t(value) + amount);
        const ODU beat = metre_.GetBeatDuration(metre_.FindBeat(position));
        return action_.target & kVelocities ? scaled(value, amount, MIDIACTION::kWhole)
                                            : (scaled(beat, amount, MIDIACTION::kWhole) - beat).value;
    }

    // The offset with which the note sounds for such a share of its time.
    int32_t share_of_length(const PERFDATA& data) const {
        const int32_t length = data.durationOffset + entry_.actdur.value - data.startOffset;
        return data.durationOffset + scaled(length, action_.percent, MIDIACTION::kWhole) - length;
    }

    const MIDIACTION& action_;
    const EditedMeasure& where_;
    const TENTRY& entry_;
    const TIMESIG& metre_;
};

}  // namespace

void StorePerformance(TENTRY& entry, int16_t inci, const PERFDATA& data) {
    PERFDATA as_written;
    as_written.noteId = data.noteId;
    if (data != as_written)
        data.SavePerfData(entry.entnum, inci);
    else if (inci >= 0)
        PERFDATA::DeletePerfData(entry.entnum, inci);
    set_bits(entry.flags, kHasPerformanceData, PERFDATA::ExistPerfData(entry.entnum));
}

void EditMeasureNotes(const EditedMeasure& where, const MIDIACTION& action) {
    for (const int16_t layer : LayersWithin(Reach::kSelection))
        ChangeFrames(where.region, layer, [&](TGRAF& frame, const FramePlace& place) {
            if (place.staff == kTapTempoStaff) return false;
            const TIMESIG metre(place.staff, place.measure);
            frame.ID_tgfnotes(true);
            bool changed = false;
            for (int16_t i = 0; i < frame.CountEntries(); ++i) {
                TENTRY& entry = *frame.entry(i);
                if (!entry.is_valid() || !entry.is_note() || !place.span.holds(entry.elldur)) continue;
                const NoteEdit edit(action, where, entry, metre);
                for (int16_t note = 0; note < entry.numNotes; ++note) {
                    PERFDATA data;
                    const auto id = int16_t(entry.notes[note].id());
                    if (!where.holds_note(entry.entnum, id)) continue;
                    const int16_t inci = data.LoadPerfData(entry.entnum, id);
                    data.noteId = id;
                    edit.apply(data);
                    StorePerformance(entry, inci, data);
                }
                changed = true;
            }
            return changed;
        });
}
