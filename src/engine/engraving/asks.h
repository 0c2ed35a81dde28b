#pragma once

#include "engine/records/units.h"

class EKeySig;
struct ChordAssign;
struct ChordKeys;

// ---- engine/playback

ChordKeys chordcalc(const ChordAssign& chord, const EKeySig& key);

// ---- app/tools

// The diagram of the chord's group of fretboards.
void DrawFretboardDiagram(const ChordAssign& chord, const EKeySig& key, OVPU x, OVPU y);
