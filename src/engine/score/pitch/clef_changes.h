#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/score/pitch/clefs.h"

struct TMXREGION;

// Clefs are set and read over regions, inside the caller's Edit.

// How far a new clef reaches.
enum CLEFRANGE : int32_t { kClefInRegion = 0, kClefToNextChange = 1, kClefToEnd = 2 };

// On all staves of the region, from its start; the position in `clef` doesn't count. Answers the farthest
// measure at which a staff stopped, one behind the last at the score's end; for kClefInRegion the region's
// first.
int16_t CreateClefChange(const TMXREGION& region, CLEFRANGE range, const CLEFENUM& clef);

struct ClefChange {
    int16_t staff = 0, measure = 0;
    CLEFENUM change;
};
// Staff by staff, in the order of time. The clef with which a score begins is one.
std::vector<ClefChange> GetClefChanges(const TMXREGION& region);
// Each holds from its place to the end of the region.
void CreateClefsWithChangeList(std::span<const ClefChange> changes, const TMXREGION& region);

// A list of less than two clefs becomes a plain clef of its cell. False when it holds more.
bool LastClefDeleted(int16_t staff, int16_t measure);
// 0 when there is no such list.
int16_t GetStartingClef(uint16_t list);

// ---- The clefs of one measure, whether its cell has a list or a plain clef. The first stands at its start.

std::vector<CLEFENUM> LoadClefs(int16_t staff, int16_t measure);
// Without `keep_cell` one that has no music is deleted, so that the clef before goes on.
void SaveClefs(int16_t staff, int16_t measure, std::span<const CLEFENUM> clefs, bool keep_cell = true);
