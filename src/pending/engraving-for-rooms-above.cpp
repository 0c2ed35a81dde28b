#include "engine/engraving/asks.h"
#include "engine/engraving/items/fretboards.h"

// Chord symbols don't sound yet, so no fretboard of characters is found for one.
ChordKeys chordcalc(const ChordAssign&, const EKeySig&) { return {}; }

// Diagrams of fretboards aren't built yet.
void DrawFretboardDiagram(const ChordAssign&, const EKeySig&, OVPU, OVPU) {}

// Executable shapes can't be read yet: copies of an expression share theirs, and so none is deleted.
int16_t DuplicateExecShape(int16_t number) { return number; }
void DeleteExecShape(int16_t) {}
