#include "engine/engraving/tuplet_signs.h"

// Tuplets show no numbers yet.
void DrawOldTuplets(STGRAF&, int16_t, OVPU, const BEAMINFO*, bool) {}
void DrawNewTuplets(STGRAF&) {}
