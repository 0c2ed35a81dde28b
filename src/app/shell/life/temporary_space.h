#pragma once

#include <cstdint>

// Says when a person is to be warned that the disk of the temporary folder is nearly full: once, and again
// only after there was room in between, and half a minute at the earliest.
class LowSpaceWarning {
public:
    bool falls_due(uint64_t free_bytes, uint32_t now_in_ticks);

private:
    bool armed_ = true;
    uint32_t not_before_ = 0;
};

// Whether long work had better stop now. The warning comes by itself.
bool IsTempVolumeShort();
