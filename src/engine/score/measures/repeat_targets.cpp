#include <algorithm>

#include "engine/score/measures/measure.h"
#include "engine/score/measures/text_repeats.h"

// Repeats name the measures that they lead to by number.

namespace {

// `before` answers where a repeat stood, `after` where a measure is now.
template <class Before, class After>
void update_targets(Before before, After after) {
    ChangeRepeatTargets([=](int measure, RepeatAction action, int16_t& target) {
        const bool is_relative = action == kRepeatByMeasures;
        const int led_to = is_relative ? before(measure) + target : target;
        if (led_to > 0) target = int16_t(after(led_to) - (is_relative ? measure : 0));
    });
}

}  // namespace

void ChangeRepeatTargets(const std::function<void(int16_t, RepeatAction, int16_t&)>& change) {
    const auto is_changed = [&](int16_t measure, RepeatAction action, int16_t& target) {
        const int16_t before = target;
        if (action == kRepeatToMeasure || action == kRepeatByMeasures) change(measure, action, target);
        return target != before;
    };
    for (int16_t measure = 0; RepeatBack::Sweep(measure);) {
        RepeatBack repeat(measure);
        if (is_changed(measure, repeat.GetRepeatAction(), repeat.target)) repeat.SaveRepeatBack(measure);
    }
    for (int16_t measure = 0; RepeatEndingStart::Sweep(measure);) {
        RepeatEndingStart ending(measure);
        if (is_changed(measure, ending.GetRepeatAction(), ending.nextEnd))
            ending.SaveRepeatEndingStart(measure);
    }
    for (int16_t measure = 0, index = 0; TextRepeatAssign::Sweep(measure, index);) {
        TextRepeatAssign text(measure, index);
        if (is_changed(measure, text.GetRepeatAction(), text.target))
            text.SaveTextRepeatAssign(measure, index);
    }
}

void UpdateTextRepeatTargetsAfterInsert(int16_t first, int16_t count) {
    update_targets([=](int measure) { return measure >= first + count ? measure - count : measure; },
                   [=](int target) { return target >= first ? target + count : target; });
}

void UpdateTextRepeatTargetsAfterDelete(int16_t first, int16_t count) {
    const int last = CountMeasures();
    update_targets([=](int measure) { return measure >= first ? measure + count : measure; },
                   [=](int target) {
                       if (target < first) return target;
                       return target >= first + count ? target - count : std::min<int>(first, last);
                   });
}
