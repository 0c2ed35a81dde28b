#include "engine/score/measures/repeats.h"

#include "engine/files/conversion/staves/measure_steps.h"
#include "engine/score/measures/text_repeats.h"

namespace {

void save(const RepeatBack& repeat, int16_t measure) { repeat.SaveRepeatBack(measure); }
void save(const RepeatEndingStart& ending, int16_t measure) { ending.SaveRepeatEndingStart(measure); }

// Calls change(repeat) for each repeat of a kind, and stores those that it changed.
template <class Repeat, class Change>
void change_repeats(Change change) {
    for (int16_t measure = 0; Repeat::Sweep(measure);) {
        const Repeat before(measure);
        Repeat repeat = before;
        change(repeat);
        if (!(repeat == before)) save(repeat, measure);
    }
}
template <class Change>
void change_repeats_and_endings(Change change) {
    change_repeats<RepeatBack>(change);
    change_repeats<RepeatEndingStart>(change);
}

}  // namespace

void ConvertRepeats_TmxR5(Conversion&) {
    change_repeats_and_endings([](auto& repeat) { repeat.Convert_TmxR5(); });
}

// Text repeats follow when their records grow.
void ConvertRepeats_R10a9(Conversion&) {
    change_repeats_and_endings([](auto& repeat) { repeat.Convert_TmxR10a9(); });
}

void ConvertRepeats_R10a10(Conversion&) {
    TextRepeatAssign::Convert_TmxR10a10();
    change_repeats_and_endings([](auto& repeat) { repeat.staffList = 0; });
}

void ConvertTextRepeats_TmxR10v3(Conversion&) {
    for (int16_t number = 0; TextRepeatDef::Sweep(number);) {
        TextRepeatDef repeat(number);
        repeat.ConvertR10v3();
        repeat.SaveTextRepeatDef(number);
    }
}
