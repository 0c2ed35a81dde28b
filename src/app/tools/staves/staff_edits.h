#pragma once

#include <cstdint>
#include <vector>

// What the commands for staves do, each as one undoable step with its result shown. They answer whether
// anything changed.

// From the staff in this slot of a list on; 0: the first.
bool DoStaffAttrDlg(uint16_t list, int16_t slot);

// Of the score, or of the current part, which keeps at least one. The staves below move up.
bool DeleteStaves(const std::vector<int16_t>& staves);

// On the selected measures. Style 0 asks for one.
bool DoStaffStyleApply(int16_t style);
bool DoStaffStyleClear();

// The score's one audio track comes, or goes if it is there and `remove` is set.
bool AddRemoveAudioTrack(bool remove);
bool HasAudioTrack();
