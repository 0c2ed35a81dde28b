#pragma once

class CellPass;

// Those of one staff; seq_dynamic draws all of a measure.
void DrawMeasureExpressions(const CellPass& cell);
