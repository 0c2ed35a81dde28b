#pragma once

#include <vector>

#include "engine/records/points.h"
#include "engine/records/rectangles.h"
#include "engine/records/region.h"

// While a tool is chosen that shows the region, each view paints the current one below its music, from the
// cells of the pages in sight. So the highlight follows edits, zoom and scrolling by itself.

// What a region covers of the current page as it is drawn: a rectangle for each staff of each system, or for
// a stack one for each system.
std::vector<ERECT> RegionRects(const TMXREGION& region, bool tap_tempo);
// Also between the staves, where that is covered.
bool IsClickInRegion(const TMXREGION& region, EHPOINT place);

// For who changed the current region, and has no other reason to update the views.
void mass_update_current();
// Makes it the current one, and shows it.
void SelectRegion(const TMXREGION& region);
