#pragma once

#include "engine/records/region.h"

// The selected region's data of the tool's view was dropped on other music. Outside of the region it can be
// repeated, for which measures are added as needed.
void CopyDroppedMidi(const TMXMUSICPOINT& destination);
