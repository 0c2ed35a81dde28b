#pragma once

#include <cstdint>

struct ShapeSegment;

struct SegmentDrawing {
    bool visible = true;  // else it is only measured
    bool reported = true;
    uint32_t marker = 0;  // the object of the display list whose place it takes; 0 = a new one
};

// Places a segment, draws it, files its report in the current page and tells the tool that listens. False
// when it can't be shown.
bool DrawSmartShapeSegment(const ShapeSegment& segment, SegmentDrawing how = {});
