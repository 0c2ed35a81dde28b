#pragma once

#include <cstdint>

struct TMXMUSICPOINT;
struct TMXREGION;

bool IsPointInTabStaff(const TMXMUSICPOINT& point);
bool RegionContainsTablature(const TMXREGION& region);

inline constexpr int16_t kFretOfStaff = -1;  // the lowest fret that each staff names itself
// The notes on tablature staves find their strings anew, from this fret up. One undoable step.
void ChangeLowestFret(const TMXREGION& region, int16_t fret, bool redraw);
