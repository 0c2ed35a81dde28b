#include <algorithm>
#include <utility>

#include "engine/score/measures/measure.h"
#include "engine/score/measures/text_repeats.h"

// Repeats name the measures that they lead to by number.

namespace {

// Calls for each repeat with its action and target; what the call changes in the target is saved.
template <class Change>
void change_targets(Change change) {
    for (int16_t measure = 0; RepeatBack::Sweep(measure);) {
        RepeatBack repeat(measure);
        if (change(measure, repeat.GetRepeatAction(), repeat.target)) repeat.SaveRepeatBack(measure);
    }
    for (int16_t measure = 0; RepeatEndingStart::Sweep(measure);) {
        RepeatEndingStart ending(measure);
        if (change(measure, ending.GetRepeatAction(), ending.nextEnd)) ending.SaveRepeatEndingStart(measure);
    }
    for (int16_t measure = 0, index = 0; TextRepeatAssign::Sweep(measure, index);) {
        TextRepeatAssign text(measure, index);
        if (change(measure, text.GetRepeatAction(), text.target)) text.SaveTextRepeatAssign(measure, index);
    }
}

// `before` answers where a repeat stood, `after` where a measure is now.
template <class Before, class After>
void update_targets(Before before, After after) {
    change_targets([=](int measure, RepeatAction action, int16_t& target) {
        if (action != kRepeatToMeasure && action != kRepeatByMeasures) return false;
        const bool is_relative = action == kRepeatByMeasures;
        const int led_to = is_relative ? before(measure) + target : target;
        if (led_to <= 0) return false;
        const int16_t now = int16_t(after(led_to) - (is_relative ? measure : 0));
        return std::exchange(target, now) != now;
    });
}

}  // namespace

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
