#pragma once

#include "engine/records/units.h"

// Draws an icon of the program, equally large at any scaling; its lower left corner stands at this place of
// the device. False when there is no such icon.
bool Draw32x32Icon(DUNIT x, DUNIT y, int32_t icon);
