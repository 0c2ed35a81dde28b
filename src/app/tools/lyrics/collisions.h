#pragma once

#include <span>

#include "engine/records/points.h"

// Widens a measure in which neighbouring syllables of the current lyric overlap on one staff. It belongs
// inside an edit, and does nothing for a measure that the current page doesn't show.
void DoPoorCollisionAvoid(int16_t staff, int16_t measure);

// A syllable with half a blank at each side, and where its entry and the one before that stand.
struct SyllableRoom {
    OVPU left, right, bottom, top;
    OVPU entry_before, entry;
};
// The stored width that parts the worst pair. The drawn width is 0 where nothing is stretched.
int16_t LYClick_PoorCollisionAvoid(std::span<const SyllableRoom> syllables, int16_t width, OVPU drawn_width);
