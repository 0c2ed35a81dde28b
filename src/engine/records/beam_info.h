#pragma once

#include <cstdint>

#include "engine/records/units.h"

// What the user changed about a beam, in OVPU. Two of the incis of a beam tag hold one.
struct BEAMALT {
    int16_t leftHorz = 0, leftVert = 0;  // moves its left end
    int16_t run = 0, rise = 0;           // and its right end
    int16_t level = 0;       // secondary beams: the duration they stand for, 256 for the second one
    int16_t style = 0;       // the beaming style it was made in; it counts in no other
    int16_t thickness = -1;  // OFIX; -1 = the document's
    int16_t reserved[3] = {};
    bool operator==(const BEAMALT&) const = default;
};
static_assert(sizeof(BEAMALT) == 20);

// The upper edge of a beam from its left end on.
struct BeamLine {
    OFIX x, y;
    OVPU run, rise;
    int16_t thickness = 0;  // OFIX; -1 = the document's
    BEAMALT alteration;
    bool altered = false;
};

// The geometry of a beam group. A group can have a beam above and one below its notes.
struct BEAMINFO {
    bool up = false;
    int16_t beams = 0;            // that its shortest note needs
    int16_t first = 0, last = 0;  // entries of the frame
    BeamLine upStems, downStems;
};
