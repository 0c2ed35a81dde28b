#pragma once

#include <cstdint>

#include "engine/records/units.h"

// Details of a staff in a measure can know their place as a distance from its left edge, not as a time.
// Deletes those from one time to another, both included; what lies before the music counts as at its start.
void DeleteByDistance(int16_t tag, int16_t staff, int16_t measure, ODU start, ODU end);
