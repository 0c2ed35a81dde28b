#pragma once

#include "engine/graphics/display/overlay.h"
#include "engine/records/units.h"

class IMTRACKER;

// What the palettes would enter, as caret and ghost show it.
struct EntryPicture {
    OVPU x;            // of the head's middle, in the cell's own units
    int staffPos = 0;  // steps down from the top line of five
    ECOLOR color;
    bool withMarks = false;  // accidental and dot, and the buttons of the other modes
    bool overEntry = false;  // it would change an entry that stands there

    // In a cell of the current page, with its ledger lines.
    OverlayItem In(const IMTRACKER& cell) const;
};
