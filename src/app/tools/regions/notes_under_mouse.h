#pragma once

#include "engine/records/points.h"
#include "engine/records/region.h"

class IMTRACKER;

// What places in the view mean to somebody who looks at the noteheads.

// The time of a note that would have the middle of its head there.
ODU TimeOfHeadAt(const IMTRACKER& cell, DUNIT x);
// Gives whole measures the times of a frame's edges. Its notes, whose heads have their middle in it, lie
// between them; for a lone grace note that is the one it belongs to.
void TakeTimesOfFrame(TMXREGION& region, DUNIT left, DUNIT right);
// The note or rest at a place of a cell, at any height; beside them what sounds there.
TMXREGION EntryUnderMouse(const IMTRACKER& cell, EHPOINT place);
// Where beats begin that are dropped there: with the note that they are dropped on.
ODU TimeOfDrop(const IMTRACKER& cell, EHPOINT place);
