#pragma once

#include <cstdint>

#include "engine/records/rectangles.h"
#include "engine/records/region.h"
#include "engine/reports/find_cells.h"

// Between places in the current view and points of the music.

// The time at a place in the view: at least the measure's start, and kMeasureEnd behind its music.
ODU CalcODUFromX(const IMTRACKER& cell, DUNIT x);
// A stretch of the cell, half a space beyond its outer lines, on the page as it is drawn.
ERECT ComputeIMTRect(const IMTRACKER& cell, ODU from, ODU to);

// The cell of the note or rest at a place, however far outside its staff; else the cell there, of two that
// are close the lower one. -1 when there is none.
int16_t HitTestIMT(EHPOINT place, TracksToo too = {}, IMTRACKER* out = nullptr);
// With the slot that the cell's staff has in a list, whatever staves its system leaves out; without one in
// the view's.
TMXMUSICPOINT MusicPointOf(const IMTRACKER& cell, ODU position, uint16_t list);
TMXMUSICPOINT MusicPointOf(const IMTRACKER& cell, ODU position);
bool GetHitMusicPoint(EHPOINT place, TMXMUSICPOINT& point, TracksToo too = {});
