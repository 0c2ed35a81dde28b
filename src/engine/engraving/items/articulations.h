#pragma once

#include "engine/records/points.h"

struct ARTICULATION;
struct ArticAssign;
struct ItemAnchor;

// Where a single symbol is drawn, and which of the two.
struct ArticulationPosition {
    EPOINT at;
    bool alternate = false;
    OVPU pushed = 0;  // up, to get it out of the staff
};
ArticulationPosition ComputeArticulationPosition(const ARTICULATION& definition,
                                                 const ArticAssign& assignment, const ItemAnchor& anchor);
