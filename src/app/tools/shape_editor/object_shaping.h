#pragma once

#include "engine/graphics/paths/shape_path.h"

// How dragging one of its handles changes the place, the scales and the angle of an object.

// Moves the edges that a handle of its frame stands on. `square` makes the frame one, when that is a corner.
void MoveFrameHandle(EGraphicsPath& path, int32_t object, int handle, EPOINT distance, bool square);
// A new object of the size kNewObjectSize reaches from its origin to this point.
void SizeNewObject(EGraphicsPath& path, int32_t object, EPOINT corner, bool square);

struct CurveEnds {
    EPOINT start, end;
};
CurveEnds EndsOfCurve(const EGraphicsPath& path, int32_t object, int32_t curve);
// Has the curve run from one point to another, and keep its form.
void StretchCurve(EGraphicsPath& path, int32_t object, int32_t curve, const CurveEnds& ends);

// As far from the other point in both directions as it is in the nearer one: the corner of a square.
EPOINT SquareCorner(EPOINT point, EPOINT from);
