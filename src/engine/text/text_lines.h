#pragma once

#include <cstdint>

#include "engine/containers/list.h"
#include "engine/records/points.h"
#include "engine/records/rectangles.h"

// What stands on one line of a text block. In a shape with holes a line has several segments.
struct TEXTSEGMENT {
    int32_t textIndex = 0;  // of its first character; it goes on to the next segment
    ERECT bounds = {};      // the room there was: the whole height of the line, whatever the text fills
    OVPU baseline = {};
    OFIX width = {};              // of its text, without blanks at the end
    bool begins_line = true;      // else it stands beside the segment before it
    bool ends_paragraph = false;  // with a line break, or with the text
    bool overflows = false;       // here begins what has no room, and doesn't show

    bool operator==(const TEXTSEGMENT&) const = default;
};

// The lines of a text block, from the top. There is one even for an empty text.
class TEXT_SEGMENT_LIST : public TMXLIST<TEXTSEGMENT> {
public:
    // The segment that holds a character. Where two lines meet, its place could be at the end of the upper
    // one too: that one with `at_line_end`. -1 without segments.
    int32_t FindSegment(int32_t index, bool at_line_end = false) const;
    // The one that a point belongs to, which may lie anywhere.
    int32_t HitTest(EPOINT point) const;

    // Lines are counted from 0.
    int32_t FindLine(int32_t segment) const;
    int32_t GetLineStart(int32_t line) const;  // its first segment; -1 when there is no such line
    // The last segment of the line that this one is on.
    int32_t GetLineEnd(int32_t segment) const;

    OFIX GetMaxWidth() const;
};
