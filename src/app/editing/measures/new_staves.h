#pragma once

#include <cstdint>

#include "engine/records/units.h"

struct STAFF_TRANSPOSITION;

// Empty staves come into the score, within the caller's Edit: before a slot, or below all others (0).
// `lay_out` brings the pages up to date. Both answer the last new staff; 0 when no number is free.

// Each stands `separation` (negative) from the one above it; the staves below make room.
int16_t AddStaves(uint16_t list, int16_t count, OVPU separation, int16_t slot, bool lay_out);

// What isn't given has its default.
struct NewStaff {
    const int16_t* clef = nullptr;
    const int16_t* transposed_clef = nullptr;
    const STAFF_TRANSPOSITION* transposition = nullptr;
    const char* full_name = nullptr;
    const char* short_name = nullptr;
    OVPU extra_distance =
        0;  // beyond the usual one: above a staff that is appended, below one that is inserted
};
int16_t MMAppendInst(const NewStaff& staff, int16_t slot, bool lay_out);
