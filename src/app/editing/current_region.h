#pragma once

#include <cstdint>
#include <vector>

#include "engine/records/region.h"
#include "engine/store/asks.h"

// What is selected in the current document. Slots count in the staff lists of the part in which the
// selection was made; who reads it gets it in the slots of the part that is current now. GetCurrentRegion,
// GetCurrentRegionPartID, SetCurrentRegion and ClearCurrentRegion are declared in engine/store/asks.h, for
// all rooms to use.

struct TMXEDITREGION {
    int16_t part = 0;
    TMXREGION region;
};

inline constexpr int16_t kCurrentPart = -1;

// The list in which a selection made in the current view counts its slots.
uint16_t GetViewStaffList();

inline void SetCurrentRegion(const TMXREGION& region) { SetCurrentRegion(region, kCurrentPart); }
void SetCurrentRegionStart(const TMXMUSICPOINT& point);
void SetCurrentRegionEnd(const TMXMUSICPOINT& point);
// In the staff list of the current view.
void SetCurrentRegionToEntireDocument(bool studio_staves);
bool ForceCurrentRegionFullMeasureSelect();  // whether it changed
void RemoveTempoTapStaffFromCurrentRegion(bool convert);

// A region of some part as the current view shows it: from the first of its staves to the last; empty when
// the view has none of them.
TMXREGION GetCurrentRegion(const TMXREGION& region, int16_t part);
// The selected staves, as one region for each run of neighbours. Staves that stand side by side in a linked
// part can lie apart in the score: what copies or clears music goes by these, and leaves the staves between
// them alone.
std::vector<TMXREGION> GetCurrentRegionRuns();
bool IsCurrentRegionValid();
bool IsCurrentRegionEmpty();

// Who puts the selection aside for a while keeps the copy.
TMXEDITREGION SaveCurrentRegion();
void RestoreCurrentRegion(const TMXEDITREGION& saved);
