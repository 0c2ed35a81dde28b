#pragma once

#include <optional>

#include "engine/store/record_table.h"

// Which halves of a number a sweep stops at. Other records have their cmper in the low half.
constexpr int32_t kAny = -1;
struct SweepFilter {
    int32_t high = kAny;
    int32_t low = kAny;

    // The nearest number at or after this one, in the sweep's direction, that passes.
    std::optional<uint32_t> next(uint32_t number, bool forward) const {
        const int32_t step = forward ? 1 : -1;
        const int32_t start = forward ? 0 : 0xFFFF;  // where the low half starts in a new high one
        const auto behind = [&](int32_t a, int32_t b) { return forward ? a < b : a > b; };
        int32_t hi = number >> 16;
        int32_t lo = number & 0xFFFF;
        if (high != kAny && hi != high) {
            if (!behind(hi, high)) return {};
            hi = high;
            lo = start;
        }
        if (low != kAny && lo != low) {
            if (!behind(lo, low)) hi += step;
            if (hi < 0 || hi > 0xFFFF || (high != kAny && hi != high)) return {};
            lo = low;
        }
        return static_cast<uint32_t>(hi) << 16 | static_cast<uint32_t>(lo);
    }
};

// Steps (number, inci) to the next record that passes. At the end it stands before the first one again, or
// after the last one.
template <int kSize>
bool Sweep(const RecordTable<kSize>& rows, const SweepFilter& filter, uint32_t& number, int16_t& inci,
           bool forward) {
    std::optional<uint32_t> next = filter.next(number, forward);
    while (next) {
        const auto row = forward ? rows.first_from(*next) : rows.last_to(*next);
        if (!row) break;
        if (filter.next(row.cmper, forward) != row.cmper) {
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
        next = filter.next(forward ? number + 1 : number - 1, forward);
    }
    number = forward ? 0 : 0xFFFFFFFF;
    inci = forward ? kBeforeFirstInci : kAfterLastInci;
    return false;
}
