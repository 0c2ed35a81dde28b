#pragma once

#include <cstdint>

#include "app/dialogs/handle.h"
#include "engine/utility/texts/texts.h"

// Names of numbers. Times are given in milliseconds.
inline constexpr int32_t kRangeOfMeasures = text_id(10231, 9), kRangeOfTimes = text_id(10231, 12);
inline constexpr int32_t kRangeOfChannels = text_id(10231, 6);

// Tells that a number must lie between two bounds. `label` is the text that names the number; 0: any number.
void AlertGenericRange(WindowRef over, int32_t low, int32_t high, int32_t label = 0);
