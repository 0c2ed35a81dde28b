#pragma once

#include <cstdint>

struct TMXREGION;

// Measures come and go, on all staves and in all parts; everything behind them stays with its music. Each
// call is one undoable step, or a piece of the caller's. One that is cancelled or fails takes its own step
// back; a caller with an Edit of its own then lets that go without ending it. `lay_out` brings the pages up
// to date, once, and has the music drawn anew.

// Empty measures like their neighbour.
struct NewMeasures {
    int count = 1;
    int16_t before = 0;  // a measure; 0: they come at the end
    // They only give room to the music there: a locked system that they come into stays one.
    bool for_old_music = false;
    bool lay_out = true;
};
// Answers the first of them; 0 when the score has no room for them.
int16_t AddMeasures(const NewMeasures& wanted);

// Other names for the same.
inline int16_t DoAddMeasures(int16_t count, bool lay_out, int16_t before = 0) {
    return AddMeasures({.count = count, .before = before, .lay_out = lay_out});
}
inline int16_t AddMeasure(int16_t count, int16_t before = 0) {
    return AddMeasures({.count = count, .before = before});
}
[[nodiscard]] inline bool MMInsertMeasures(int16_t count, int16_t before, bool lay_out) {
    return AddMeasures({.count = count, .before = before, .lay_out = lay_out}) != 0;
}

// Adds measures until this one exists; whether it does.
bool MMTestMeasure(int16_t measure);

// Takes the region's time out of the score. Measures that are only partly selected stay, and the music behind
// closes the gap. Of a whole score the first measure stays, empty.
[[nodiscard]] bool MMDeleteRegion(const TMXREGION& region, bool lay_out = true);
