#pragma once

#include "engine/records/points.h"
#include "engine/records/rectangles.h"

// Device rectangles hold their top and left edge, but not the bottom and right one.

void OffsetEHRECT(EHRECT& r, EHPOINT by);
bool PtInEHRECT(const EHRECT& r, EHPOINT p);
void InsetEHRECT(EHRECT& r, DUNIT dx, DUNIT dy);
void InflateEHRECT(EHRECT& r, DUNIT dx, DUNIT dy);
// Into r, which may be one of the two. False, and r is all zero, when they have nothing in common.
bool IntersectEHRECT(EHRECT& r, const EHRECT& a, const EHRECT& b);
void UnionEHRECT(EHRECT& r, const EHRECT& a, const EHRECT& b);

// Sharing an edge isn't enough. r stays as it is when they have nothing in common.
bool IntersectOrvenaRect(ERECT& r, const ERECT& a, const ERECT& b);
bool IntersectOrvenaRect(const ERECT& a, const ERECT& b);
// 0 inside and on the edges; the edges may be in any order.
OVPU PtToRectDist(const ERECT& r, EPOINT p);
