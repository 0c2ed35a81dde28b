#pragma once

#include <cstdint>

struct TMXREGION;

// Measures come and go, on all staves and in all parts; everything behind them stays with its music. Each
// call is one undoable step, or a piece of the caller's. One that is cancelled or fails takes its own step
// back; a caller with an Edit of its own then lets that go without ending it. `lay_out` brings the pages up
// to date, once, and has the music drawn anew.

// Empty measures like their neighbour, before a measure or at the end (0). Answers the first new one; 0 when
// the score has no room for them.
int16_t DoAddMeasures(int16_t count, bool lay_out, int16_t before = 0);
inline int16_t AddMeasure(int16_t count, int16_t before = 0) { return DoAddMeasures(count, true, before); }
[[nodiscard]] inline bool MMInsertMeasures(int16_t count, int16_t before, bool lay_out) {
    return DoAddMeasures(count, lay_out, before) != 0;
}
// Adds measures until this one exists; whether it does.
bool MMTestMeasure(int16_t measure);

// Takes the region's time out of the score. Measures that are only partly selected stay, and the music behind
// closes the gap. Of a whole score the first measure stays, empty.
[[nodiscard]] bool MMDeleteRegion(const TMXREGION& region, bool lay_out = true);
