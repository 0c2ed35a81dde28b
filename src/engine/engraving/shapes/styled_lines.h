#pragma once

#include "engine/engraving/shapes/draw_context.h"
#include "engine/score/marks/line_styles.h"

class EGraphicsPath;

// A straight line in a line style, with its caps and texts, as a path to be drawn at `start`. Texts are
// measured at the current scaling.
EGraphicsPath BuildSmartLine(EPOINT start, EPOINT end, SMARTSEG_TYPE type, STAFF_ASPECT aspect,
                             const SSLINESTYLE& style);

// Makes the open object of a path draw in the style, with the arrowheads that such a segment has.
void AppendLineStyle(EGraphicsPath& path, const SSLINESTYLE& style, SMARTSEG_TYPE type);

// The stored style, or without one a plain line.
SSLINESTYLE line_style_or_solid(uint16_t number);

// Of a stored text in one line; -1 when there is none.
OVPU GetStTextBlockWidth(int16_t kind, uint16_t number);
