#pragma once

#include <functional>

#include "engine/records/points.h"

// Whether the current pen has arrowheads. Hooks aren't any: who builds a path draws them as lines. Nor has
// the pen any while an arrowhead is drawn.
bool WillDoArrowHead();

// Draws the pen's arrowheads at the ends of a line or curve of four points. `draw_line` comes first, with the
// part between them, so that the line doesn't show at their tips. Arrowheads don't enlarge the bounds of
// drawn objects, nor does what it draws.
void DrawArrowHeads(const DPOINT* four_points, const std::function<void(const DPOINT*)>& draw_line);
