#pragma once

#include "engine/records/units.h"

struct STAFFSPEC_BASE;

// The lines that a staff has there. `reference` is the height of its reference position.
void DrawStaffLines(const STAFFSPEC_BASE& definition, OVPU left, OVPU right, OVPU reference);
