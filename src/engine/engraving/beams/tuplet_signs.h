#pragma once

#include <cstdint>

#include "engine/records/units.h"

class STGRAF;
struct BEAMINFO;

// Tuplets that start at an entry: those that are placed by it alone are drawn now, the others wait for
// DrawNewTuplets with the beam that is noted here.
void DrawOldTuplets(STGRAF& staff, int16_t entry, OVPU notehead_width, const BEAMINFO* beam, bool report);
void DrawNewTuplets(STGRAF& staff);
