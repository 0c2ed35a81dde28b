#pragma once

#include <cstdint>
#include <vector>

// What the user has set in single systems lies under their numbers: sizes of staves, baselines, a staff list
// of their own with its groups. When systems get other numbers it goes along. `from` names by a system's new
// number, from 1 on, the old one that it takes them from; 0: none. Whether there was anything to move.
bool MoveSystemRecords(const std::vector<int16_t>& from);
