#include "app/midi/edits/midi_edits.h"

#include <functional>

#include "app/editing/mass_edit.h"
#include "app/midi/edits/edited_measure.h"
#include "app/midi/edits/measure_edits.h"
#include "app/midi/edits/midi_action.h"

namespace {

bool for_each_measure(const TMXREGION& region, const MidiSelection* selection,
                      const std::function<void(const EditedMeasure&)>& edit) {
    const std::vector<EditedMeasure> measures = MeasuresToEdit(region, selection);
    Progress progress(region, int32_t(measures.size()));
    for (const EditedMeasure& where : measures) {
        if (!progress.step(0, where.measure())) return false;
        edit(where);
    }
    return true;
}

}  // namespace

bool EditMidi(const TMXREGION& region, const MIDIACTION& action, const MidiSelection* selection) {
    return for_each_measure(region, selection, [&](const EditedMeasure& where) {
        if (action.view == kTempoView)
            EditMeasureTempo(where, action);
        else if (action.view == kContinuousDataView)
            EditMeasureEvents(where, action);
        else
            EditMeasureNotes(where, action);
    });
}

bool ClearMidi(const TMXREGION& region, const MIDIACTION& action, const MidiSelection* selection) {
    if (action.edits_notes()) {
        // What it first offers is to play them as they are written.
        return EditMidi(region, NewMidiAction(action.view, MidiEditKind::kSetTo), selection);
    }
    return for_each_measure(region, selection, [&](const EditedMeasure& where) {
        action.view == kTempoView ? DeleteMeasureTempo(where) : DeleteMeasureEvents(where, action);
    });
}
