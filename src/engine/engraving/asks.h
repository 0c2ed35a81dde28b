#pragma once

#include "engine/records/units.h"

class EKeySig;
struct ChordAssign;
namespace platform {
class Window;
}

// ---- app/settings

// Lets the person choose one of the document's chord suffixes; 0 when cancelled.
uint16_t ChooseChordSuffix(platform::Window* over);

// ---- app/tools

// The diagram of the chord's group of fretboards.
void DrawFretboardDiagram(const ChordAssign& chord, const EKeySig& key, OVPU x, OVPU y);
