#include <algorithm>

#include "engine/score/asks.h"

// The document's options aren't kept yet. These are the values of a new document.
int16_t uDEFCLEF = kTrebleClef;
int16_t uEMCPERCENT = 75;
bool uDOTRANSPOSE = true;
bool gTimeSigDoAbrvCommon = true, gTimeSigDoAbrvCut = true;
bool gSimplifyKeyHoldOctave = true;
int16_t gFirstBarPickup = 0;
CLEFDEF ClefChart[kClefs] = {};

static const bool filled = (std::ranges::copy(StdClefChart, ClefChart), true);
