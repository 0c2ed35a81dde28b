#include "engine/score/staves/group_barlines.h"

#include <algorithm>

GroupBarlines::GroupBarlines(uint16_t list) {
    for (int16_t number = 0; NEWGROUP::SweepGroups(list, number);) {
        Span span{0, 0, NEWGROUP(list, number)};
        if (span.group.GetSlots(list, span.first, span.last)) spans_.push_back(span);
    }
    std::ranges::stable_sort(spans_, {}, [](const Span& span) { return span.last - span.first; });
}

bool GroupBarlines::cross_gap(int16_t upper, int16_t lower) const {
    return std::ranges::any_of(spans_, [=](const Span& span) {
        return span.holds(upper) && span.holds(lower) && span.group.GetBarlineStyle() != kBarlinesOnStaves;
    });
}

bool GroupBarlines::stand_on_staff(int16_t slot) const {
    const auto smallest = std::ranges::find_if(spans_, [=](const Span& span) { return span.holds(slot); });
    return smallest == spans_.end() || smallest->group.GetBarlineStyle() != kBarlinesOnlyInGaps;
}

const NEWGROUP* GroupBarlines::own_kind(int16_t upper, int16_t lower) const {
    for (const Span& span : spans_)
        if (span.holds(upper) && span.holds(lower) && span.group.GetIndependentBarline()) return &span.group;
    return nullptr;
}
