#pragma once

#include <cstdint>
#include <string>

#include "engine/records/points.h"

struct SELECTIONS;

// A drag with one of the special tools (special_tools.h).
struct ST_DRAG_STUFF {
    int32_t dragScale = 10000;         // hundredths of a percent
    SELECTIONS* dragHandle = nullptr;  // of the current table
    bool editEndHandles = true;        // else the ends of beams and the curves of ties stay

    // ---- ties

    bool tieEndsApart = false;  // else both rise together
    // A control point is as far along the tie as the mouse is from the anchor, scaled to 1/2048 of its
    // length.
    OVPU tieAnchorX = 0;
    EHPOINT tieDragPoint = {};
    int32_t tieScaleNumerator = 0, tieScaleDenominator = 0;
    int16_t controlPoint1Start = 0, controlPoint2Start = 0;

    // Moves the handle, and the selected ones behind it, by a step: given in dots, and upwards in the music.
    // Details are stored at once, entries only changed in BriskTgraf(). The message bar shows the value that
    // all selected handles share.
    void DoDragAdjust(EHPOINT dots, OFIXPOINT distance);
};

// What the files of this folder share.
namespace special {

struct Step {
    ST_DRAG_STUFF& drag;
    EHPOINT dots;
    OFIXPOINT fine;
    EPOINT by;
    bool tie_start_moved = false;
};

// Stops at the ends of the field.
inline void shift(int16_t& offset, OVPU by) { offset = saturated<int16_t>(int64_t(offset) + by.value); }
std::string length_text(double ovpus);
void DisplayOffsetMessage(int32_t text, int16_t horz, int16_t vert);

void adjust_tie(Step& step, SELECTIONS& handle);
// False when the selected handles have no value in common.
bool show_tie_message();

}  // namespace special
