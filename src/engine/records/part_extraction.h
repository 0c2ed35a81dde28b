#pragma once

#include <cstddef>
#include <cstdint>

#include "engine/records/fonts.h"
#include "engine/records/page_format.h"

// How the pages of linked parts look. Values without a name are kept through load and save.
struct EXTRACTPARTSINFO {
    PAGEFORMAT pageFormat;
    int16_t kept[5] = {2, 0, -216, 1, 0};
    int16_t staffSpacing = -240;  // above the top staff of a printed part, OVPU
    int16_t kept2[11] = {0, 1, 0, 0, 4, 0, 0, 1, 200, 1, 1};
    ORVENAFONT fonts[2];
    int16_t kept3[2] = {1, 1};
    bool operator==(const EXTRACTPARTSINFO&) const = default;
};
inline constexpr int kExtractPartsBytes = 106;
static_assert(offsetof(EXTRACTPARTSINFO, kept3) + 4 == kExtractPartsBytes);
