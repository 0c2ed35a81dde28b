#pragma once

#include "engine/records/points.h"
#include "engine/reports/find_cells.h"

// For tools that work on measures, while the mouse moves: the cell under it becomes the current one, and the
// cursor shows that a click takes it, or the handle that lies there. False when the place offers neither: the
// shell then sets its own cursor.
//
//     IMT_cursor(mouse, {}, SelectTable().pt_select(mouse, true));
bool IMT_cursor(EHPOINT place, TracksToo too = {}, bool over_handle = false);
