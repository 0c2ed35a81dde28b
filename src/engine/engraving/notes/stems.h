#pragma once

#include <cstdint>

#include "engine/records/drawing.h"
#include "engine/records/rectangles.h"
#include "engine/records/units.h"

enum EPEN_VMODE : int32_t;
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

// ---- stems. A stem belongs to the beam above (up) or below its notes. A reversed one stands on the other
// side of the noteheads and comes from there, the beam lying between the notes.

// Sets where the stems of an unbeamed entry end; answers whether it points up.
bool calcstem(TENTRY& entry);

// Where the stem stands, from the start of the measure's music, and on which side of that place its line
// lies.
OFIX stem_place(const TENTRY& entry, bool up);
EPEN_VMODE stem_side(const TENTRY& entry, bool up);

// Whether a shape stands in the place of the stem.
bool custom_stem(int32_t entry, uint32_t flags, bool up);

struct DrawnStems {
    EBOUNDRECT first, second;  // the second one of split and double stems
    bool up = false;           // the first one
};
// Where a stem ends: at a beam's upper edge, or free.
struct StemEnd {
    EFLOAT y;
    STEMTYPE type = kPlainStem;
};
// Draws the stem or stems from the notes to these ends. Those of beamed entries stop in the middle of the
// beam, which is `thickness` thick.
DrawnStems substem(const TENTRY& entry, const ORVENASTATE& state, StemEnd up, StemEnd down, OFIX thickness);
inline DrawnStems substem(const TENTRY& entry, const ORVENASTATE& state, EFLOAT up_end, EFLOAT down_end,
                          STEMTYPE type, OFIX thickness) {
    return substem(entry, state, {up_end, type}, {down_end, type}, thickness);
}
// One stroke between two heights; x counts from the start of the measure's music.
void draw_stem_line(OFIX x, EFLOAT from, EFLOAT to, EPEN_VMODE side);

// ---- flags

// How many a note of this duration has, or beams.
int CountFlags(ODU duration);
// Of an unbeamed entry. Stems grow over stacked flags: their ends are set anew.
void DrawFlag(TENTRY& entry, bool draw);
// Of the lone entry whose stem on this side goes away from its group's beam. Answers the stem's new end.
float preflag(const TENTRY& entry, const BEAMINFO& beam, bool up, bool draw);
// At the end of a stem that stands `stem_x` right of x; answers the new end.
float DrawUpFlag(ODU duration, OVPU x, EFLOAT stem_end, EFLOAT stem_x, bool draw);
float DrawDownFlag(ODU duration, OVPU x, EFLOAT stem_end, EFLOAT stem_x, bool draw);
// Through the stem of a flagged grace note, where the document or the entry asks for it.
void SlashGrace(OVPU x, OVPU stem_end, OFIX stem_x, bool up, bool force);
