#pragma once

#include <cstdint>

#include "engine/records/drawing.h"
#include "engine/records/rectangles.h"
#include "engine/records/units.h"

struct BEAMINFO;
struct ORVENASTATE;
struct TENTRY;

// ---- the notes that a stem reaches, as heights; `note` receives the index

OVPU LowNote(const TENTRY& entry, int16_t* note = nullptr);
OVPU HighNote(const TENTRY& entry, int16_t* note = nullptr);
// Of the part of a split stem.
OVPU LowUpstem(const TENTRY& entry, int16_t* note = nullptr);
OVPU HighUpstem(const TENTRY& entry, int16_t* note = nullptr);
OVPU LowDownstem(const TENTRY& entry, int16_t* note = nullptr);
OVPU HighDownstem(const TENTRY& entry, int16_t* note = nullptr);
// From where the stems are measured: the highest note of the up stem, the lowest one of the down stem.
OVPU adjstemhi(const TENTRY& entry);
OVPU adjstemlo(const TENTRY& entry);

// ---- stems

// Sets where the stems of an unbeamed entry end; answers whether it points up.
bool calcstem(TENTRY& entry);

// Whether a shape stands in the place of the stem.
bool custom_stem(int32_t entry, uint32_t flags, bool up);

struct DrawnStems {
    EBOUNDRECT first, second;  // the second one of split and double stems
    bool up = false;
};
// Draws the stem or stems from the notes to these ends. Those of beamed entries stop `thickness` short.
DrawnStems substem(const TENTRY& entry, const ORVENASTATE& state, EFLOAT up_end, EFLOAT down_end,
                   STEMTYPE type, OFIX thickness);

// ---- flags

// Of an unbeamed entry. Stems grow over stacked flags: their ends are set anew.
void DrawFlag(TENTRY& entry, bool draw);
// Of the lone entry whose stem goes away from its group's beam.
void preflag(const TENTRY& entry, const BEAMINFO& beam, bool draw);
// At the end of a stem that stands `stem_x` right of x; answers the new end.
float DrawUpFlag(ODU duration, OVPU x, EFLOAT stem_end, EFLOAT stem_x, bool draw);
float DrawDownFlag(ODU duration, OVPU x, EFLOAT stem_end, EFLOAT stem_x, bool draw);
