#pragma once

#include "engine/records/tuplet_data.h"

// A tuplet of the first releases, which had fewer shapes.
struct OldTuplet {
    uint16_t symbolicNum = 0;
    int16_t symbolicDur = 0;
    uint16_t refNum = 0;
    int16_t refDur = 0;
    uint16_t flags = 0;
    int16_t offset = 0;                    // of number and bracket
    int16_t start = 0, hook = 0, end = 0;  // heights
    uint16_t style = 0;

    TupletData converted() const;
    bool operator==(const OldTuplet&) const = default;
};
static_assert(sizeof(OldTuplet) == 20);
