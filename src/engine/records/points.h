#pragma once

#include "engine/records/units.h"

// A place in a document; y goes up.
struct EPOINT {
    OVPU x, y;
    bool operator==(const EPOINT&) const = default;
};

struct OFIXPOINT {
    OFIX x, y;
    bool operator==(const OFIXPOINT&) const = default;
};

// Places between the whole units, in OVPU unless said otherwise.
struct FPOINT {
    float x = 0, y = 0;
    bool operator==(const FPOINT&) const = default;
};

struct DPOINT {
    double x = 0, y = 0;
    bool operator==(const DPOINT&) const = default;
};

// A place on a device; y goes down. The vertical comes first.
struct EHPOINT {
    DUNIT v, h;
    bool operator==(const EHPOINT&) const = default;
};

// A small shift as records store it, in OVPU.
struct ETOFFSET {
    int16_t x = 0, y = 0;
    bool operator==(const ETOFFSET&) const = default;
};
static_assert(sizeof(ETOFFSET) == 4);
