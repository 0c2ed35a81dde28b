#pragma once

#include <cstdint>

#include "app/editing/mass_edit.h"

// Cuts the ties that lead into a region and out of it; those inside stay.
void UnTieRegion(const TMXREGION& region, Reach reach = Reach::kSelection);
// Cuts those of all staves that cross the barline before a measure.
void UnTieBarline(int16_t measure);

// The ends of all ties in the region's measures follow their starts.
void DoCheckEntryTies(const TMXREGION& region);
// And starts that lead to no note inside their measure go. False when the user cancels.
[[nodiscard]] bool check_ties(const TMXREGION& region);
