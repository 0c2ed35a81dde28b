#include "engine/records/rounding.h"
#include "engine/score/asks.h"

// Note spacing isn't built yet: every duration has its share of a whole note's room.
OVPU FetchAllotment(ODU duration, bool) { return OVPU(scaled(duration.value, 336, kWholeNote.value)); }
