#pragma once

#include <cstdint>
#include <map>

#include "engine/records/units.h"

// Makes the systems of a new score fill its pages: they rise to the texts above them, then get smaller and
// their staves closer by turns, until no page is overfull and none but the last is nearly empty.

// Stored settings, in percent: how small systems may get, and how full a page is to be.
inline int16_t MinSystemReduction = 25, MinPageFullPercent = 75;

// What the fit leaves free. Distances are negative downwards.
struct FitLimits {
    OVPU first_system_top = 0;
    OVPU titles = 0;                          // how much higher the first system would stand without them
    std::map<int16_t, OVPU> closest_below{};  // by staff: how near the top line of the next one may come
};

// One undoable step, or a piece of the caller's; whether it made one.
bool FitSystemsToPage(const FitLimits& limits = {});

// Brings the score's staves a step closer. True when they can't be brought closer again.
bool AdjustStaffSpace(const FitLimits& limits = {});

// How much lower than five lines a tablature staff reaches; 0 for other staves.
OVPU ExtraHeightOfTablature(int16_t staff);
