#pragma once

#include <cstdint>

#include "app/dialogs/handle.h"
#include "engine/score/pitch/clef_changes.h"

// What the clef dialog shows and answers.
struct CLEFDATA {
    int16_t clef = 0;
    int16_t first = 0, last = 0;  // measures; the last one counts for kClefInRegion only
    CLEFRANGE range = kClefToNextChange;
    ClefLook look = {};
    bool singlePoint = false;    // the place is given: range and measures can't be chosen
    bool insideMeasure = false;  // hiding isn't offered there
};

// False, and the data stay, after Cancel.
bool SingleClefDialog(WindowRef parent, CLEFDATA& data);

// This edition lets no other dialog choose a clef: it shows nothing, and the clef stays.
inline bool ClefSelDialog(WindowRef, int16_t* /*clef*/) { return false; }
