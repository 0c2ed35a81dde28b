#pragma once

#include "app/dialogs/handle.h"
#include "app/editing/item_switches.h"
#include "engine/records/region.h"
#include "engine/transcription/multiple_split.h"

// Chords are dealt out to several staves, and staves merged into one: whole measures of one layer, inside the
// caller's edit. Both write from the destination's staff and measure on.

// They last until the program ends.
struct ExplodeSettings : SplitRule {
    bool AssignNewClefs = false;
    std::array<int16_t, kMostSplits> MultipleClefs = {0, 0, 3, 3};  // from the top staff down
};
inline ExplodeSettings gExplode;

bool MMExplodeDlg(WindowRef parent);
// Staves count from 0 at the top.
int16_t GetClefForNewExplodedStaff(int staff);

void ExplodeMusic(const TMXREGION& region, const TMXMUSICPOINT& destination, int16_t layer);
void ImplodeMusic(const TMXREGION& region, const TMXMUSICPOINT& destination, MM_IMPLODE_TYPE type,
                  int16_t layer);
