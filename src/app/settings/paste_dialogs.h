#pragma once

#include <cstdint>
#include <optional>

#include "app/dialogs/handle.h"

// What is asked before music is pasted. Both begin with what was last confirmed, and answer nothing after
// Cancel.

struct PASTE_MULTIPLE_DATA {
    bool fillAcross = false;  // to the end of the score
    bool fillDown = false;    // to the last staff
    uint16_t timesAcross = 1, timesDown = 1;
};
std::optional<PASTE_MULTIPLE_DATA> PasteMultipleDialog(WindowRef parent);

// A fret, or kFretOfStaff. `pasting`: the notes are about to come to a tablature staff.
std::optional<int16_t> QueryLowestFretDialog(WindowRef parent, bool pasting);
