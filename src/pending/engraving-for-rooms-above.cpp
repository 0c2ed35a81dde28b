#include "engine/engraving/asks.h"

// There is no dialog to choose from yet.
uint16_t ChooseChordSuffix(platform::Window*) { return 0; }

// Diagrams of fretboards aren't built yet.
void DrawFretboardDiagram(const ChordAssign&, const EKeySig&, OVPU, OVPU) {}
