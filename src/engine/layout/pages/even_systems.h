#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/records/units.h"

struct SSPEC;

// Spreads the systems of the current part's pages over their height.

struct EvenSpacing {
    int16_t firstPage = 1, lastPage = INT16_MAX;
    int32_t fullness = 60;  // percent: pages that are fuller are spread. On others the music ends
    // Before, each page takes as many systems as it can; those that aren't spread get the usual distances.
    bool resetDistances = false;
};
// One undoable step, or a piece of the caller's; whether it made one. Lays out before and after.
bool SpaceSystemsEvenly(const EvenSpacing& how);

// The gap above system 1, 2 ... of a page with `count` of them, when they share its free height.
OVPU EvenGap(OVPU free, size_t system, size_t count);
// Whether all of a page stand equally far apart. Else somebody has moved one.
bool StandEvenly(std::span<const SSPEC> systems);

// Made before measures come or go, it finds the pages that got or lost systems by that, or got systems with
// other distances. The others keep theirs.
class ChangedPages {
public:
    ChangedPages();
    // When the music is laid out again.
    void space_evenly() const;

private:
    std::vector<std::vector<int16_t>> distances_;  // of the systems of each page
};
