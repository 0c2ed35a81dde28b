#pragma once

#include "engine/records/points.h"
#include "engine/records/units.h"

class EKeySig;
class KCFretboard;
class KCFretInst;
class KCFretStyle;
struct ChordAssign;

// Diagrams of fretboards, in the size that the document gives them all. The place is that of their handle: in
// the middle of the grid's upper edge, unless the style moves it.

void DrawFretboard(const KCFretboard& board, FPOINT handle, const KCFretStyle& style,
                   const KCFretInst& instrument);

// That of the chord's group and root; nothing without a group.
void DrawFretboardDiagram(const ChordAssign& chord, const EKeySig& key, OVPU x, OVPU y);
// The grip that a character of a fretboard font shows; nothing for any other character.
void DrawFretboardOfCharacter(uint16_t character, OVPU x, OVPU y);

// Where things lie in a diagram, from the middle of the grid's upper edge. All is in OVPU, y upwards.
struct FretGrid {
    FretGrid(const KCFretboard& board, const KCFretStyle& style, int strings);

    const int strings, frets;
    const float stringGap, stringWidth, fretGap, fretWidth;
    const float topLine;  // how thick: the nut, or a fret

    float string_pitch() const { return stringGap + stringWidth; }
    float fret_pitch() const { return fretGap + fretWidth; }
    float width() const { return float(strings) * string_pitch() - stringGap; }
    float x_of(int string) const { return (width() - stringWidth) / 2 - float(string - 1) * string_pitch(); }
    // The upper edge of the line that ends a row, and the middle of the row.
    float end_of(int row) const { return row ? fretWidth - topLine - float(row) * fret_pitch() : 0; }
    float y_of(int row) const { return end_of(row) + fretGap / 2; }
};
