#pragma once

#include <cstdint>
#include <optional>

#include "engine/records/units.h"

struct ENOTE;

// The lines on which a note is drawn that stands on another staff of its system, as heights at the scale of
// its own staff.
struct CrossStaff {
    int16_t staff = 0;
    OVPU reference;
    OVPU topLine, bottomLine, space;
    OVPU middleC;  // under the clef that holds there
};

// None while the other staff isn't in the list of staves, or hidden. `reference` is that of the own staff.
std::optional<CrossStaff> cross_serch(int32_t entry, ODU position, const ENOTE& note, int16_t staff,
                                      int16_t measure, uint16_t list, int16_t system, OVPU reference);
