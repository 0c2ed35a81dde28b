#pragma once

#include <cstdint>
#include <vector>

#include "engine/records/region.h"

// The mouse selects whole notes and rests: a region begins and ends where one of them does on its staves, and
// on half beats where they have none. Grace notes and a rest that fills its measure don't count.

// Moves both ends on to the next such place. Where they meet, the region takes what sounds there.
void KeepEntriesWhole(TMXREGION& region);
// What sounds at a point of a staff, in one layer or (-1) in those in sight. Its end belongs to it.
TMXREGION EntryAt(const TMXMUSICPOINT& point, int16_t layer = -1);
