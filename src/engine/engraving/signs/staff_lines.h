#pragma once

#include "engine/records/units.h"

struct STAFFSPEC_BASE;

// The lines that a staff has there. `reference` is the height of its reference position.
void DrawStaffLines(const STAFFSPEC_BASE& definition, OVPU left, OVPU right, OVPU reference);
// Those of a staff that stands in no document.
void DrawFiveLineStaff(OVPU top_line, OVPU left, OVPU right);
