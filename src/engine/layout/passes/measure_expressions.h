#pragma once

#include "engine/records/units.h"

class CellPass;

// Those of one staff; seq_dynamic draws all of a measure.
void DrawMeasureExpressions(const CellPass& cell);

// The points of a measure that expressions can hang on, from left to right.
struct MeasurePoints {
    OVPU barline, metre, start, musicLeft, musicRight, end;
};
// By a MeasureAlignment other than those of a time.
OVPU PointOfAlignment(int16_t alignment, const MeasurePoints& points);
// By a VerticalReference: `on_staff`, or a baseline, which counts from the middle line.
OVPU HeightOfReference(int16_t reference, OVPU on_staff, OVPU middle_line, int16_t system, int16_t staff);
