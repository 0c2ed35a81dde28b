#pragma once

#include <cstdint>

#include "engine/records/points.h"
#include "engine/records/rectangles.h"

class EKeySig;
class KCFretboard;
class KCFretGroup;
class KCFretInst;
class KCFretStyle;
struct ChordAssign;

// Diagrams in dialogs. Rectangles are in dots, whatever the origin of the device.

// As large as there is room for. A highlighted one is blue.
void DrawToFit(const KCFretboard& board, const EHRECT& place, const KCFretStyle& style,
               const KCFretInst& instrument, bool highlight);
// That of the chord's root in its style; or one by its number, highlighted when it is the active one.
void DrawFretboardToFit(const KCFretGroup& group, const EHRECT& place, const ChordAssign& chord,
                        const EKeySig& key, bool highlight);
void DrawFretboardToFit(const KCFretGroup& group, const EHRECT& place, uint16_t style, int board);

// The active one, with the middle of the grid's upper edge at the origin.
void DrawFretboard(const KCFretGroup& group, uint16_t style);
// One with everything that a style has a say in.
void DrawSample(FPOINT handle, const KCFretStyle& style);

// Three lines that stand for the groups of chords without a suffix.
void DefaultTextInRect(const EHRECT& place, uint16_t number);
