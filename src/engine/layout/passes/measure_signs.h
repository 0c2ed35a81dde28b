#pragma once

#include "engine/records/fonts.h"

class CellPass;

inline constexpr EFONTIDX kFontRestCounts = EFONTIDX(12);

// Signs that stand for the music of whole measures. They have no reports: a click there hits the cell.

// The rest of an empty measure, if the staff shows such.
void DrawMeasureRest(const CellPass& cell);
// One rest for several measures, with their count.
void DrawMultiMeasureRest(const CellPass& cell);
// "As the measure before", or as the two before.
void DrawBarRepeatSign(const CellPass& cell);
