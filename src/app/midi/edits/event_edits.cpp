#include <algorithm>

#include "app/midi/edits/edited_measure.h"
#include "app/midi/edits/measure_edits.h"
#include "app/midi/edits/midi_action.h"
#include "engine/score/performance/midi_expressions.h"
#include "engine/score/staves/staff_flags.h"

namespace {

constexpr int32_t kHighestValue = 127, kWheelMiddle = 8192, kHighestWheel = 16383;

std::vector<int16_t> staves_of(const EditedMeasure& where) {
    std::vector<int16_t> staves = RegionStaves(where.region);
    std::erase(staves, kTapTempoStaff);
    return staves;
}

bool is_within(const EditedMeasure& where, const MidiExprs& event) {
    return where.holds(event.time < 0 ? where.first : ODU(int32_t(event.time)));
}

int32_t value_of(const MidiExprs& event) {
    switch (event.status) {
        case MidiExprs::kProgram:
            return event.GetTmxPatch().GetPatchPC();
        case MidiExprs::kPitchWheel:
            return event.data2 << 7 | event.data1;
        case MidiExprs::kController:
            return event.data2;
        default:
            return event.data1;
    }
}

void set_value(MidiExprs& event, int32_t value) {
    value = std::clamp(value, 0, event.status == MidiExprs::kPitchWheel ? kHighestWheel : kHighestValue);
    switch (event.status) {
        case MidiExprs::kProgram: {
            TMX_PATCH patch = event.GetTmxPatch();
            patch.SetPatchPC(uint8_t(value));
            return event.SetTmxPatch(patch);
        }
        case MidiExprs::kPitchWheel:
            event.data1 = int16_t(value & 0x7F), event.data2 = int16_t(value >> 7);
            return;
        case MidiExprs::kController:
            event.data2 = int16_t(value);
            return;
        default:
            event.data1 = int16_t(value);
    }
}

MidiExprs event_with(const MIDIACTION& action, const NewMidiValue& made) {
    MidiExprs event;
    event.time = made.position.value, event.status = action.status;
    if (action.status == MidiExprs::kController) event.data1 = action.controller;
    if (action.status == MidiExprs::kProgram && action.editKind == MidiEditKind::kSetTo)
        event.SetTmxPatch(action.patch);
    else
        set_value(event, made.value);
    return event;
}

// Shares of the pitch wheel count from its middle.
int32_t changed_value(const MIDIACTION& action, int32_t value, ODU at, ODU duration) {
    const int32_t middle = action.takes_share() && action.edits_wheel() ? kWheelMiddle : 0;
    return saturated<int32_t>(int64_t(ChangedMidiValue(action, value - middle, at, duration)) + middle);
}

}  // namespace

bool IsEventOfAction(const MidiExprs& event, const MIDIACTION& action) {
    return event.status == action.status &&
           (event.status != MidiExprs::kController || event.data1 == action.controller);
}

void DeleteMeasureEvents(const EditedMeasure& where, const MIDIACTION& action) {
    MidiExprs event;
    for (const int16_t staff : staves_of(where))
        for (int16_t inci = MidiExprs::CountIncis(staff, where.measure()); inci-- > 0;)
            if (event.LoadMidiExprs(staff, where.measure(), inci) && IsEventOfAction(event, action) &&
                is_within(where, event))
                MidiExprs::Delete(staff, where.measure(), inci);
}

void EditMeasureEvents(const EditedMeasure& where, const MIDIACTION& action) {
    const int16_t measure = where.measure();
    if (action.replaces_events()) {
        DeleteMeasureEvents(where, action);
        const std::vector<NewMidiValue> values = NewMidiValues(action, where);
        for (const int16_t staff : staves_of(where))
            for (const NewMidiValue& made : values) event_with(action, made).InsertMidiExprs(staff, measure);
        return;
    }
    MidiExprs event;
    for (const int16_t staff : staves_of(where))
        for (int16_t inci = 0; event.LoadMidiExprs(staff, measure, inci); ++inci) {
            if (!IsEventOfAction(event, action) || !is_within(where, event)) continue;
            const ODU at = where.since_start(std::max(ODU(int32_t(event.time)), where.first));
            set_value(event, changed_value(action, value_of(event), at, where.duration));
            event.SaveMidiExprs(staff, measure, inci);
        }
}
