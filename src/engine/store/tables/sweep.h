#pragma once

#include <optional>

#include "engine/store/tables/record_table.h"

// Which numbers a sweep stops at: those that have the bits of `wanted` where `mask` is set, which are all
// those of a half or none. Other records have their cmper in the low half.
struct SweepFilter {
    uint32_t wanted = 0;
    uint32_t mask = 0;

    bool passes(uint32_t number) const { return (number & mask) == wanted; }

    // The nearest number that passes after one that doesn't, in the sweep's direction.
    std::optional<uint32_t> next(uint32_t number, bool forward) const {
        const auto ahead = [=](int64_t other) { return forward ? other > number : other < number; };
        int64_t nearest;
        if (mask > 0xFFFF) {
            // The high half is given: all that pass follow one another.
            nearest = forward ? wanted : wanted | ~mask;
            if (!ahead(nearest)) return {};
        } else {
            nearest = (number & ~0xFFFFu) | wanted;
            if (!ahead(nearest)) nearest += forward ? 0x10000 : -0x10000;
            if (nearest < 0 || nearest > 0xFFFFFFFF) return {};
        }
        return static_cast<uint32_t>(nearest);
    }
};

// Steps (number, inci) to the next record that passes. At the end it stands before the first one again, or
// after the last one.
template <int kSize>
bool Sweep(const RecordTable<kSize>& rows, const SweepFilter& filter, uint32_t& number, int16_t& inci,
           bool forward) {
    for (std::optional<uint32_t> next = number; next;) {
        const auto row = forward ? rows.first_from(*next) : rows.last_to(*next);
        if (!row) break;
        if (!filter.passes(row.cmper)) {
            next = filter.next(row.cmper, forward);
            continue;
        }
        if (row.cmper != number) {
            number = row.cmper;
            inci = forward ? kBeforeFirstInci : kAfterLastInci;
        }
        const int count = row.array->size();
        const int stop = forward ? inci + 1 : std::min<int>(inci, count) - 1;
        if (stop >= 0 && stop < count) {
            inci = static_cast<int16_t>(stop);
            return true;
        }
        if (number == (forward ? 0xFFFFFFFF : 0)) break;
        next = forward ? number + 1 : number - 1;
    }
    number = forward ? 0 : 0xFFFFFFFF;
    inci = forward ? kBeforeFirstInci : kAfterLastInci;
    return false;
}
