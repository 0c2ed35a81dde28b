#pragma once

#include <cstdint>

// The systems and pages that changes of margins apply to.

inline constexpr int16_t kThroughTheLast = 0x7FFF;

enum PageRangeMode : int32_t {
    kAlternatePages = 0x50674C52,  // "PgLR"
    kEveryPage = 0x50674150,       // "PgAP"
};

inline int16_t AdjustSysStart = 0, AdjustSysEnd = 0;  // 0: none
inline int16_t AdjustPageStart = 1, AdjustPageEnd = kThroughTheLast;
inline PageRangeMode AdjustPageMode = kEveryPage;

// The end of a range as a person types it: nothing stands for the last.
constexpr int16_t range_end(int16_t typed) { return typed > 0 ? typed : kThroughTheLast; }
