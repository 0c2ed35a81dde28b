#include "engine/engraving/asks.h"

// Diagrams of fretboards aren't built yet.
void DrawFretboardDiagram(const ChordAssign&, const EKeySig&, OVPU, OVPU) {}
