#pragma once

#include <cstdint>
#include <vector>

#include "engine/records/units.h"

class CellPass;
struct GFHOLD;
struct STAFFSPEC;

// A clef that stands in a cell. That of the next measure stands before the barline.
struct ShownClef {
    ODU time;  // kMeasureEnd: of the next measure
    int16_t clef = 0, percent = 0;
    int16_t index = 0;  // in its clef list
    OVPU horzOffset, vertOffset;
};

// Those that are seen. At the last measure of a long rest, that which the music behind the rest begins with:
// `rest_start` is its first measure, and 0 without one.
std::vector<ShownClef> FindClefChanges(int16_t staff, int16_t measure, const STAFFSPEC& definition,
                                       const GFHOLD& cell, int16_t rest_start = 0);

// The cell's right barline, or the left edge of the clef that stands before it.
OVPU GetFreeRightEnd(const CellPass& cell);

// Draws them, right-aligned before what follows.
void DrawClefChanges(const CellPass& cell, bool of_next_measure = true);
