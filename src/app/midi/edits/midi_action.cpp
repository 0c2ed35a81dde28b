#include "app/midi/edits/midi_action.h"

#include <algorithm>

#include "engine/score/performance/midi_expressions.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/texts/numbers.h"
#include "engine/utility/texts/texts.h"

namespace {

// Where a view's names begin in their list, and how many kinds of edits it has. Behind them stand Clear and
// Move.
struct EditNames {
    int first, kinds;
};

constexpr EditNames names_of(MidiView view) {
    switch (view) {
        case kNoteDurationsView:
            return {10, 7};
        case kContinuousDataView:
            return {19, 5};
        case kTempoView:
            return {27, 5};
        default:
            return {1, 7};
    }
}

int32_t edit_name(int index) { return text_id(2001, index); }

}  // namespace

bool MIDIACTION::edits_wheel() const {
    return view == kContinuousDataView && status == MidiExprs::kPitchWheel;
}

bool MIDIACTION::replaces_events() const {
    return editKind == MidiEditKind::kSetTo || (editKind == MidiEditKind::kScale && !percentMode);
}

bool MIDIACTION::takes_share() const {
    return editKind == MidiEditKind::kPercent || (editKind == MidiEditKind::kScale && percentMode);
}

bool HasMidiEdit(MidiView view, MidiEditKind kind) { return int(kind) <= names_of(view).kinds; }

MIDIACTION NewMidiAction(MidiView view, MidiEditKind kind, int16_t status, int16_t controller) {
    constexpr int32_t kWheelMiddle = 8192, kWheelStep = 640, kHighestVelocity = 127, kUsualTempo = 12000,
                      kTempoStep = 100;
    MIDIACTION action{.view = view, .editKind = kind};
    action.value3 = 1;
    switch (view) {
        case kKeyVelocityView:
            action.target = kVelocities;
            action.value1 = action.value2 = primeAMP;
            if (kind == MidiEditKind::kLimit) action.value1 = 0, action.value2 = kHighestVelocity;
            break;
        case kNoteDurationsView:
            action.target = kStartOffsets;
            if (kind == MidiEditKind::kSetTo) action.target |= kStopOffsets;
            break;
        case kContinuousDataView:
            action.status = status, action.controller = controller;
            if (!action.edits_wheel()) break;
            action.value1 = action.value2 = kWheelMiddle, action.value3 = kWheelStep;
            break;
        case kTempoView:
            action.value1 = action.value2 = kUsualTempo, action.value3 = kTempoStep;
            break;
    }
    if (kind == MidiEditKind::kAdd) action.value1 = 0;
    return action;
}

int32_t MidiEditName(const MIDIACTION& action) {
    return edit_name(names_of(action.view).first + int(action.editKind) - 1);
}
int32_t MidiClearName(MidiView view) { return edit_name(names_of(view).first + names_of(view).kinds); }
int32_t MidiMoveName(MidiView view) { return MidiClearName(view) + 1; }

bool IsMidiEditName(int32_t name) {
    return name >= edit_name(names_of(kKeyVelocityView).first) && name <= MidiMoveName(kTempoView);
}

int32_t ChangedMidiValue(const MIDIACTION& action, int32_t value, ODU at, ODU duration) {
    const auto either_way = [](int32_t most) {
        const auto range = saturated<int16_t>(most);
        return erandom(saturated<int16_t>(-range), range);
    };
    switch (action.editKind) {
        case MidiEditKind::kSetTo:
            return action.value1;
        case MidiEditKind::kScale: {
            const int64_t rise = int64_t(action.value2) - action.value1;
            const int32_t there =
                duration > 0 ? saturated<int32_t>(action.value1 + scaled(rise, at.value, duration.value))
                             : action.value2;
            return action.percentMode ? scaled(value, there, MIDIACTION::kWhole) : there;
        }
        case MidiEditKind::kAdd:
            return saturated<int32_t>(int64_t(value) + action.value1);
        case MidiEditKind::kPercent:
            return scaled(value, action.percent, MIDIACTION::kWhole);
        case MidiEditKind::kLimit:
            return value < action.value1 ? action.value1 : std::min(value, action.value2);
        case MidiEditKind::kRandomize:
            return saturated<int32_t>(int64_t(value) + either_way(action.value1));
        case MidiEditKind::kAlterFeel:
            break;
    }
    return value;
}
