#pragma once

#include <cstdint>

#include "app/dialogs/handle.h"

// Tells that a number must lie between two bounds. `label` names the number, as kRangeOfMeasures does
// (texts/10231-ranges.h); 0: any number. Times are given in milliseconds.
void AlertGenericRange(WindowRef over, int32_t low, int32_t high, int32_t label = 0);
