#pragma once

#include <vector>

struct StaffedInstrument;

// Each instrument gets a channel of its own with its patch, for all of its staves; drums get a tenth one.

// In place of all that the document had.
void GiveSoundsToNewScore(const std::vector<StaffedInstrument>& instruments);
// On a channel that no other staff plays on, but for drums: they join those that are there.
void AddMidiInstrument(const StaffedInstrument& instrument);
