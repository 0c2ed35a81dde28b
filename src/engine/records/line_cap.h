#pragma once

#include <cstdint>

enum LINECAP_TYPE : uint16_t {
    kCapNone = 0,
    kCapArrow = 1,        // the value is the number of a preset arrowhead
    kCapCustomArrow = 2,  // the value is the number of a stored shape
    kCapHook = 3,         // the value is the hook's length
};

// What a line's ends carry.
struct LINECAP {
    LINECAP_TYPE start = kCapNone, end = kCapNone;
    int32_t start_value = 0, end_value = 0;
    bool operator==(const LINECAP&) const = default;
};
static_assert(sizeof(LINECAP) == 12);
