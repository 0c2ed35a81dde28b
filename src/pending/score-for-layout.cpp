#include "engine/records/rounding.h"
#include "engine/score/asks.h"

// No page is drawn yet, so that each measure has the width of its record.
OVPU GetDrawnMeasureWidth(int16_t, int16_t) { return 0; }

// Note spacing isn't built yet: every duration has its share of a whole note's room.
OVPU FetchAllotment(ODU duration, bool) { return OVPU(scaled(duration.value, 336, kWholeNote.value)); }
