#pragma once

#include <cstdint>

#include "engine/records/clef_chart.h"
#include "engine/records/fonts.h"

// ---- engine/engraving

// Writes the hyphens and word extensions of a staff's lyrics anew, from this measure on.
void UpdateLyricHyphens(int16_t staff, int16_t measure);
// Deletes the slurs and other lines that hang on an entry, from their other ends too.
void DeleteSmartShapesOfEntry(int32_t entry);

// ---- Options of the document. They belong below this room: once engine/store holds them, include its header
// and drop these lines.

extern int16_t uDEFCLEF;                              // of new staves
extern int16_t uEMCPERCENT;                           // size of clef changes
extern bool uDOTRANSPOSE;                             // transposing staves show their own pitches
extern bool gTimeSigDoAbrvCommon, gTimeSigDoAbrvCut;  // show the symbols for 4/4 and 2/2
extern bool gSimplifyKeyHoldOctave;
extern int16_t gFirstBarPickup;  // ODU
extern CLEFDEF ClefChart[kClefs];
extern ORVENAFONT OrvenaFonts[kStandardFonts];
