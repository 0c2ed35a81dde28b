#include "engine/text/text_lines.h"

#include <algorithm>

int32_t TEXT_SEGMENT_LIST::FindSegment(int32_t index, bool at_line_end) const {
    const auto after =
        std::ranges::upper_bound(begin(), end(), std::max(index, 0), {}, &TEXTSEGMENT::textIndex);
    const auto found = int32_t(after - begin()) - 1;
    return at_line_end && found > 0 && storage()[found].textIndex == index ? found - 1 : found;
}

int32_t TEXT_SEGMENT_LIST::HitTest(EPOINT point) const {
    int32_t found = -1;
    for (int32_t first = 0; first < count(); first = GetLineEnd(first) + 1) {
        if (found >= 0 && point.y >= storage()[first].bounds.top) break;
        found = first;
    }
    if (found < 0) return -1;
    const int32_t last = GetLineEnd(found);
    while (found < last && storage()[found + 1].bounds.left <= point.x) ++found;
    return found;
}

int32_t TEXT_SEGMENT_LIST::FindLine(int32_t segment) const {
    return int32_t(std::count_if(begin(), begin() + std::clamp(segment + 1, 0, count()),
                                 [](const TEXTSEGMENT& s) { return s.begins_line; })) -
           1;
}

int32_t TEXT_SEGMENT_LIST::GetLineStart(int32_t line) const {
    for (int32_t segment = 0; segment < count(); ++segment)
        if (storage()[segment].begins_line && line-- == 0) return segment;
    return -1;
}

int32_t TEXT_SEGMENT_LIST::GetLineEnd(int32_t segment) const {
    while (segment + 1 < count() && !storage()[segment + 1].begins_line) ++segment;
    return segment;
}

OFIX TEXT_SEGMENT_LIST::GetMaxWidth() const {
    OFIX most;
    for (const TEXTSEGMENT& segment : *this) most = std::max(most, segment.width);
    return most;
}
