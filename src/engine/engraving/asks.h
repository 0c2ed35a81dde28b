#pragma once

#include "engine/records/units.h"

class EKeySig;
struct ChordAssign;
struct ChordKeys;

// ---- engine/playback

ChordKeys chordcalc(const ChordAssign& chord, const EKeySig& key);

// The executable shape that an expression owns. A copy answers its number.
int16_t DuplicateExecShape(int16_t number);
void DeleteExecShape(int16_t number);

// ---- app/tools

// The diagram of the chord's group of fretboards.
void DrawFretboardDiagram(const ChordAssign& chord, const EKeySig& key, OVPU x, OVPU y);
