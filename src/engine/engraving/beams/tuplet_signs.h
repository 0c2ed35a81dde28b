#pragma once

#include <cstdint>

#include "engine/records/units.h"

class STGRAF;
struct BEAMINFO;

// Tuplets that start at an entry: those that are placed by it alone are drawn now, the others wait for
// DrawNewTuplets with the beam that is noted here.
void DrawOldTuplets(STGRAF& staff, int16_t entry, OVPU notehead_width, const BEAMINFO* beam, bool report);
void DrawNewTuplets(STGRAF& staff);

struct TupletData;
// Whether it is placed by its notes, and so has a side of them.
bool CanFlipTuplet(const TupletData& tuplet);
