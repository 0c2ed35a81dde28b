#pragma once

#include <cstdint>
#include <optional>

#include "app/dialogs/handle.h"
#include "app/editing/clips/pasting.h"

// What is asked before music is pasted. Both begin with what was last confirmed, and answer nothing after
// Cancel.

std::optional<PASTE_MULTIPLE_DATA> PasteMultipleDialog(WindowRef parent);

// A fret, or kFretOfStaff. `pasting`: the notes are about to come to a tablature staff.
std::optional<int16_t> QueryLowestFretDialog(WindowRef parent, bool pasting);
