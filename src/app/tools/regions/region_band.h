#pragma once

#include "engine/records/points.h"
#include "engine/records/rectangles.h"
#include "engine/records/region.h"

// Whether the mouse went further than a trembling hand does.
bool IsRealDrag(const EHRECT& band);

// The cells of the current page that a rectangle of the view touches: whole, or `by_position` from its left
// edge to its right one. False, and the empty region, when it touches none.
bool RectSelectMass(TMXREGION& region, const EHRECT& band, bool by_position, bool tap_tempo);

// Selects what a rubber band touches, while it is dragged. At the edges of the view the music scrolls, and
// pages turn. False when it was only a click: the selection is untouched then.
// `band` receives where it lay in the view at the end.
bool DragSelectRegion(EHPOINT start, bool by_position, bool tap_tempo, EHRECT* band = nullptr);
