#pragma once

#include <cstdint>

#include "engine/records/units.h"

class STGRAF;
struct ENTRYBOUNDRECTS;
struct TENTRY;

// How the user moved the dots of one note, in OVPU.
struct DOTOFFSET {
    int16_t noteID = 0;  // kRestNoteID for those of a rest
    int16_t horzOffset = 0, vertOffset = 0;
    int16_t spacing = 0;  // after each dot, in the place of the document's
    int16_t reserved = 0;

    int16_t LoadDotOffset(int32_t entry, int16_t note);  // its inci, or -1
};
static_assert(sizeof(DOTOFFSET) == 10);

// The augmentation dots of a note or chord. `single` ones stand behind their flags.
void DrawDots(const STGRAF& staff, const TENTRY& entry, bool single, OVPU notehead_width,
              ENTRYBOUNDRECTS& drawn);
// Those of one note, named by its id, in the current font; x counts from the measure's music. Answers where
// one more would stand.
OVPU DrawDotRow(const TENTRY& entry, int16_t note, OVPU x, OVPU y);
