#include <algorithm>

#include "app/midi/edits/edited_measure.h"
#include "app/midi/edits/measure_edits.h"
#include "app/midi/edits/midi_action.h"
#include "engine/score/performance/tempo.h"
#include "engine/score/time/time_signature.h"

void DeleteMeasureTempo(const EditedMeasure& where) {
    for (int16_t inci = TempoDef::Count(where.measure()); inci-- > 0;)
        if (where.holds(TempoDef(where.measure(), inci).position)) TempoDef::Delete(where.measure(), inci);
}

void EditMeasureTempo(const EditedMeasure& where, const MIDIACTION& action) {
    constexpr int32_t kSlowest = 1;
    const int16_t measure = where.measure();
    const TIMESIG metre(0, measure);
    TempoDef tempo;
    if (action.replaces_events()) {
        DeleteMeasureTempo(where);
        tempo.timeUnits = uSECS;
        for (const NewMidiValue& made : NewMidiValues(action, where)) {
            tempo.position = made.position;
            tempo.ratio = metre.BPMValueToRTURatio(std::max(made.value, kSlowest));
            tempo.InsertTempoDef(measure);
        }
        return;
    }
    // A relative tempo follows the one before it; only shares mean something to it.
    for (int16_t inci = 0; tempo.LoadTempoDef(measure, inci); ++inci) {
        if (!where.holds(tempo.position) || (tempo.is_relative() && !action.takes_share())) continue;
        const auto changed = [&](int32_t value) {
            const ODU at = where.since_start(tempo.position);
            return std::max(ChangedMidiValue(action, value, at, where.duration), kSlowest);
        };
        if (tempo.is_relative()) {
            tempo.ratio = changed(tempo.ratio);
        } else {
            tempo.ratio = metre.BPMValueToRTURatio(changed(metre.RTURatioToBPMValue(tempo.GetRatio(uSECS))));
            tempo.timeUnits = uSECS;
        }
        tempo.SaveTempoDef(measure, inci);
    }
}
