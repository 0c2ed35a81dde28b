#pragma once

#include <cstdint>

#include "engine/records/units.h"

// Moves a staff of the current view up, or with a negative distance down, within the caller's Edit. The other
// staves keep their places: when another one comes to stand on top, the systems' margins take up the
// difference.
//
// `list` is the view's own, or that of a system with other staves, which then changes alone.
void MoveStaff(uint16_t list, int16_t staff, int16_t system, OVPU up);

// Puts the staves of a list into the order in which they stand; whether that was another one.
bool SortStaves(uint16_t list);
