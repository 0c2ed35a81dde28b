#pragma once

#include <cstdint>
#include <vector>

#include "engine/records/staff_lists.h"
#include "engine/records/units.h"

// What the commands for staves do, each as one undoable step with its result shown. They answer whether
// anything changed.

// From the staff in this slot of a list on; 0: the first.
bool DoStaffAttrDlg(uint16_t list, int16_t slot);

struct ListedStaff {
    int16_t staff;
    uint16_t list = kScoreStaves;  // or that of a system with staves of its own, which alone loses it
};
// Of the score, or of the current part. Each list keeps at least one. With `close_gap` the staves below move
// up.
bool DeleteStaves(const std::vector<ListedStaff>& staves, bool close_gap = true);
// Empty ones, before a slot of the score or below all others (0).
bool AddStavesAndUpdate(int16_t count, OVPU separation, int16_t slot);
bool DoSortStaves(uint16_t list);

// Whether measures are selected, and the document has a style.
bool CanStyleRegion();
// On the selected measures. Style 0 asks for one.
bool DoStaffStyleApply(int16_t style);
bool DoStaffStyleClear();
// To those of the score, in a part.
bool DoStaffStyleReset();

// The score's one audio track comes, or goes if it is there and `remove` is set.
bool AddRemoveAudioTrack(bool remove);
bool HasAudioTrack();
