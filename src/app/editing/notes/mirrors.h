#pragma once

#include <cstdint>

struct FRAMEATTS;
struct TMXMUSICPOINT;
struct TMXREGION;

// A mirror shows the entries of another cell in its own way, and follows when they change.

// Cells from the destination on mirror one layer of the region's measures; those with music of their own
// stay.
void mirror_meas(const TMXREGION& region, const TMXMUSICPOINT& destination, const FRAMEATTS& attributes,
                 int16_t layer);
// Mirrors in the region's measures become music of their own, as it is shown.
void conv_mirror(const TMXREGION& region);

// After entries were deleted, and before their numbers are given to others.
void DeleteMirrorsOfLostEntries();
