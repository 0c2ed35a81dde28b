#pragma once

#include <cstdint>

#include "engine/records/units.h"

class LTGRAF;
struct TENTRY;

// Handles above and below the staff that stand for a switch of their entry: they are selected while it is on.
inline constexpr int16_t kHighFlagTag = 0x4849, kLowFlagTag = 0x4C4F;

// Whether the current layer gets them at the special tools' location, as the page shows it now.
void PrepareFlagHandles(bool wanted);

// While a frame of this staff and measure is drawn: those of the current special tool.
void CreateMiscSpecialToolsHandles(const LTGRAF& frame, int16_t staff, int16_t measure, int16_t layer);
// While a broken beam is drawn: the upper one says that it was turned left, the lower one right.
void FlipStubCallBack(const TENTRY& entry, int16_t level, bool chosen, OFIX x, bool right);
