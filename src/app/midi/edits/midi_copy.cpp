#include <vector>

#include "app/editing/mass_edit.h"
#include "app/midi/edits/measure_edits.h"
#include "app/midi/edits/midi_action.h"
#include "app/midi/edits/midi_edits.h"
#include "engine/containers/list.h"
#include "engine/records/entry_flags.h"
#include "engine/score/frames/frame.h"
#include "engine/score/performance/midi_expressions.h"
#include "engine/score/performance/performance_data.h"
#include "engine/score/staves/staff_flags.h"

namespace {

void copy_events(CopyPair staff, CopyPair measure, const MeasureSpan& span, const MIDIACTION& action) {
    TMXLIST<MidiExprs> events;
    MidiExprs::LoadAll(staff.from, measure.from, events);
    for (const MidiExprs& event : events)
        if (IsEventOfAction(event, action) && span.holds(ODU(int32_t(event.time))))
            event.InsertMidiExprs(staff.to, measure.to);
}

// Chords that hold other notes take what there is, one note after the other.
class PerformanceOfEntry {
public:
    explicit PerformanceOfEntry(int32_t entry) : entry_(entry) {}

    PERFDATA of_note(int16_t id) {
        PERFDATA data;
        if (data.LoadPerfData(entry_, id) >= 0) return data;
        if (data.LoadPerfData(entry_, next_) >= 0) return ++next_, data;
        next_ = 1;
        data.LoadPerfData(entry_, next_);
        return data;
    }

private:
    int32_t entry_;
    int16_t next_ = 1;
};

void copy_to_entry(const TENTRY& source, TENTRY& target, uint16_t fields) {
    PerformanceOfEntry performance(source.entnum);
    for (int16_t note = 0; note < target.numNotes; ++note) {
        const auto id = int16_t(target.notes[note].id());
        const PERFDATA from = performance.of_note(id);
        PERFDATA to;
        const int16_t inci = to.LoadPerfData(target.entnum, id);
        to.noteId = id;
        if (fields & kStartOffsets) to.startOffset = from.startOffset;
        if (fields & kStopOffsets) to.durationOffset = from.durationOffset;
        if (fields & kVelocities) to.velocityOffset = from.velocityOffset;
        StorePerformance(target, inci, to);
    }
}

void copy_notes(CopyPair staff, CopyPair measure, const MeasureSpan& span, const MIDIACTION& action) {
    TGRAF source, target;
    for (const int16_t layer : LayersWithin(Reach::kSelection)) {
        if (!source.fetch_GHFRAME(staff.from, measure.from, layer, true) ||
            !target.fetch_GHFRAME(staff.to, measure.to, layer))
            continue;
        target.ID_tgfnotes(true);
        bool changed = false;
        ODU position = -1;
        bool grace = false, voice2 = false;
        int16_t ordinal = 0;
        for (int16_t i = 0; i < source.CountEntries(); ++i) {
            const TENTRY& entry = *source.entry(i);
            LTGRAF::PrepareForFindEntry(&entry, position, grace, voice2, ordinal);
            if (!(entry.flags & kHasPerformanceData) || !span.holds(position)) continue;
            TENTRY* there = target.FindEntryAtElDur(position, voice2, grace, ordinal);
            if (!there || !there->entnum || !there->is_note()) continue;
            copy_to_entry(entry, *there, action.target);
            changed = true;
        }
        if (changed) SaveFrame(target, staff.to, measure.to, layer);
    }
}

}  // namespace

void CopyMidi(const TMXREGION& region, const TMXMUSICPOINT& destination, const MIDIACTION& action) {
    if (action.view == kTempoView) return;
    if (region.start.measure == destination.measure && region.start.slot == destination.slot) return;
    const std::vector<CopyPair> staves = PairStaves(region, destination);
    for (const CopyPair measure : PairMeasures(region, destination)) {
        const MeasureSpan span = RegionSpan(region, measure.from);
        for (const CopyPair staff : staves)
            if (staff.from != kTapTempoStaff && staff.to != kTapTempoStaff)
                (action.edits_notes() ? copy_notes : copy_events)(staff, measure, span, action);
    }
}
