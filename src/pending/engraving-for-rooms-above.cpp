#include "engine/engraving/asks.h"
#include "engine/engraving/items/fretboards.h"

// Chord symbols don't sound yet, so no fretboard of characters is found for one.
ChordKeys chordcalc(const ChordAssign&, const EKeySig&) { return {}; }

// Diagrams of fretboards aren't built yet.
void DrawFretboardDiagram(const ChordAssign&, const EKeySig&, OVPU, OVPU) {}
