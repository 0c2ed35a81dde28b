#pragma once

#include "engine/records/points.h"
#include "engine/records/tuplet_data.h"

// The bracket of a tuplet, from its left hook to its right one.
struct TupBracketPos {
    EPOINT leftHook, left, gapLeft, gapRight, right, rightHook;

    // The height of its line, at a place between the ends or beside them.
    OVPU height(OVPU x) const;
    void raise(OVPU by) { left.y += by, right.y += by; }
    // Brings the end that is further from the notes nearer until the line is no steeper than the document
    // allows.
    void ProcessMaxSlope(bool above);
    void set_hooks(OVPU left_length, OVPU right_length);  // upwards
    // Out of the band between two heights, each end with its hook.
    void leave_band(OVPU top, OVPU bottom, bool above);
    void leave_gap(OVPU from, OVPU to);

    void draw(TupletBracket shape, bool has_gap, OVPU notehead_width) const;
};

// A curve over a number alone.
void draw_tuplet_slur(EPOINT number, OVPU width, OVPU space, OVPU notehead_width);
