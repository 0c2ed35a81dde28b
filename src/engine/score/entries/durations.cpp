#include "engine/score/entries/durations.h"

#include <bit>

bool legaldur(ODU duration, ODU* part, bool dots) {
    const int32_t d = duration.value;
    int32_t held = 0;
    if (d > INT16_MAX) {
        held = kLongestNote.value;
    } else if (d > 0) {
        int32_t bit = int32_t(std::bit_floor(uint32_t(d)));
        held = bit;
        while (dots && (bit >>= 1) & d) held |= bit;
    }
    if (part) *part = ODU(held);
    return d > 0 && held == d;
}

ODU AddDurationDot(ODU duration) {
    uint32_t bit = std::bit_floor(uint32_t(duration.value));
    while (bit & uint32_t(duration.value)) bit >>= 1;
    return ODU(duration.value | int32_t(bit));
}

int16_t CountDots(ODU duration) {
    if (duration <= 0) return 0;
    uint32_t bit = std::bit_floor(uint32_t(duration.value)) >> 1;
    int16_t dots = 0;
    for (; bit & uint32_t(duration.value); bit >>= 1) ++dots;
    return dots;
}

ODU StripDots(ODU duration) {
    return duration <= 0 ? ODU(0) : ODU(int32_t(std::bit_floor(uint32_t(duration.value))));
}
