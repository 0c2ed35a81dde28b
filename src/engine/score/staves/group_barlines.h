#pragma once

#include <cstdint>
#include <vector>

#include "engine/score/staves/staff_groups.h"

// How the groups of a staff list shape its barlines. Slots count from 1.
class GroupBarlines {
public:
    GroupBarlines() = default;
    explicit GroupBarlines(uint16_t list);

    // Between this slot and the next one.
    bool cross_gap(int16_t slot) const { return cross_gap(slot, int16_t(slot + 1)); }
    bool cross_gap(int16_t upper, int16_t lower) const;
    bool stand_on_staff(int16_t slot) const;
    // The group whose own kind of barline the staff has in place of the measure's, or null.
    const NEWGROUP* own_kind(int16_t slot) const { return own_kind(slot, slot); }
    const NEWGROUP* own_kind(int16_t upper, int16_t lower) const;  // that holds both

private:
    struct Span {
        int16_t first, last;
        NEWGROUP group;
        bool holds(int16_t slot) const { return first <= slot && slot <= last; }
    };
    std::vector<Span> spans_;  // the smallest first
};
