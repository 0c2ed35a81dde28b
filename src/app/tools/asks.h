#pragma once

#include <cstdint>

#include "engine/records/points.h"

// What this room asks of those above it.

// ---- app/pictures

// Has the person choose a picture for a shape. Answers the number of its record, and its size. False when
// none is chosen, or it can't be read.
bool ChooseShapeGraphic(EHPOINT place, int32_t& number, EPOINT& size);
