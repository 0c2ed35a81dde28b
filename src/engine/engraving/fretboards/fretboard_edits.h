#pragma once

#include <cstdint>

#include "engine/records/points.h"

class KCFretInst;
class KCFretStyle;
class KCFretboard;

// What a person does to a diagram with the mouse.

enum FRET_TOOL_MODE : int16_t {
    kFretHand = 0,
    kFretEraser = 1,
    kFirstFinger = 2,  // the others follow
    kFretThumb = 6,
    kFretBarreTool = 7,
    kClosedDot = 8,
    kOpenString = 9,
    kMutedString = 10,
    kCustomDot = 11,
};

struct FretPlace {
    int string, row;
    bool beside = false;  // the grid: then this is its outer string
};
// What lies at a place, in OVPU from the middle of the grid's upper edge, y upwards. Above it is row 0, and
// below it the row behind the last fret.
FretPlace DetermineFretCellClick(const KCFretboard& board, FPOINT place, const KCFretStyle& style,
                                 const KCFretInst& instrument);

// All answer whether the diagram has changed; then it is locked. The same click again takes a sign away.
bool HandleMouseClick(KCFretboard& board, FretPlace place, FRET_TOOL_MODE mode);
bool AddBarre(KCFretboard& board, FretPlace from, FretPlace to);  // in the first one's row
bool EraseBarre(KCFretboard& board, FretPlace place);
