#pragma once

#include <cstdint>

#include "engine/records/units.h"

class STGRAF;
struct BEAMINFO;

// Tuplets that start at an entry: those that are placed by the notes are drawn now, the others wait for
// DrawNewTuplets with the beam that is noted here.
void DrawOldTuplets(STGRAF& staff, int16_t entry, OVPU notehead_width, const BEAMINFO* beam, bool report);
void DrawNewTuplets(STGRAF& staff);

// A small note as texts and tuplets show it, its left end at x. Answers the right end.
OFIX DrawSingleEntry(ODU duration, OFIX x, OFIX y, bool stem_up, bool draw);
