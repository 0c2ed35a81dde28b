#pragma once

#include "engine/records/units.h"

// Asks how long the silence before a frame's music is; 0 takes it away. False after Cancel.
bool PlaceHolderDialog(ODU& duration, uint16_t frame);
