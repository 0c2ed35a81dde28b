#pragma once

#include "engine/records/points.h"

struct ARTICULATION;
struct ArticAssign;
struct ItemAnchor;

// Where a single symbol is drawn, and which of the two.
struct ArticulationPosition {
    EPOINT at;
    bool alternate = false;
    OVPU pushed = 0;  // up, from where its offset puts it: out of the staff, or to its voice
};
ArticulationPosition ComputeArticulationPosition(const ARTICULATION& definition,
                                                 const ArticAssign& assignment, const ItemAnchor& anchor);
