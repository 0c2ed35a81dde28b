#pragma once

#include "engine/records/points.h"

struct EHRECT;
struct RegionDrop;

struct RegionClick {
    EHPOINT point;
    bool shift = false, option = false;
    bool tap_tempo = false;     // that staff can be selected too
    bool follows_mouse = true;  // false: the button is no longer down
    EHRECT* band = nullptr;     // receives the rubber band, if there is one
};

// What a press of the mouse does to the current region. In a measure it selects that, beside a staff the
// whole staff; Shift extends, Command widens to whole measures and then to the stack; a drag selects by a
// rubber band.
//
// Who can copy music gives a `drop`: a drag that begins in a measure then carries the selection, and an
// Option-click names a place for it. True when the drop was filled.
bool pair_imt_current(const RegionClick& click, RegionDrop* drop = nullptr);
