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

// Between OFIX and OVPU with fractions; the way back goes to the nearest OFIX.
constexpr DPOINT ToDPOINT(OFIXPOINT p) { return {p.x.value / 64.0, p.y.value / 64.0}; }
constexpr FPOINT ToFPOINT(OFIXPOINT p) { return {EFLOAT(p.x), EFLOAT(p.y)}; }
constexpr OFIXPOINT ToOFIXPOINT(DPOINT p) { return {OFIX(p.x * 64), OFIX(p.y * 64)}; }
constexpr OFIXPOINT ToOFIXPOINT(FPOINT p) { return {to_ofix(p.x), to_ofix(p.y)}; }
