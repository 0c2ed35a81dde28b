#pragma once

#include <cstdint>

#include "engine/records/units.h"

// The length of the first measure's music when it is only a pickup; 0 for a full measure, and for all others.
ODU GetPickupValue(int16_t measure);
// Where the music of a measure starts: 0, or what a pickup leaves out. A pickup as long as the measure
// counts as none until the measure is longer again.
ODU GetMeasureStart(int16_t measure);

// Stores the length alone, held within 0 and 32767.
void SetPickupValue(int32_t value);
// Stores it, lays out the first measure's frames anew and lets measure numbers start behind a pickup.
void SetPickup(int32_t value);
// Rewrites the start offset in the first measure's frames, or removes it. The music stays.
void UpdatePlaceHolders(bool remove);
