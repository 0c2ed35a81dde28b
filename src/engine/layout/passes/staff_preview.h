#pragma once

#include <cstdint>

#include "engine/records/rectangles.h"

class EKeySig;
struct TIMESIG;

enum StaffFramePart : uint16_t { kFrameLines = 1, kFrameClef = 2, kFrameBarlines = 4, kWholeStaffFrame = 7 };

// Five bare lines for a picture in a dialog, at the current scaling: between `top` and `bottom`, or with a
// bottom of 0 from `top` down. Answers where the top line is.
DUNIT TamsorStaff(DUNIT top, DUNIT bottom, DUNIT left, DUNIT right);

// A short staff across a rectangle of a dialog, with the document's default clef; key and metre can be null.
// `top_line` counts dots from the rectangle's top, 0 centres the staff.
void DrawStaffFrame(const EHRECT& place, uint16_t parts, DUNIT top_line, const EKeySig* key,
                    const TIMESIG* metre, int16_t percent);
