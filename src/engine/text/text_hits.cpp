#include <algorithm>
#include <cmath>

#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/font_metrics.h"
#include "engine/graphics/fonts/text_order.h"
#include "engine/text/formatted_text.h"
#include "engine/text/text_ruler.h"

FORMATTED_TEXT_BLOCK::LeftwardLine FORMATTED_TEXT_BLOCK::leftward_line(int32_t segment, int32_t end) const {
    const int32_t start = lines_[segment].textIndex;
    TextRuler ruler(*this);
    LeftwardLine line;
    int32_t run = runs().FindStyleRun(start, false);
    for (int32_t at = start; at < end; ++at) {
        if (at >= runs().GetRunEnd(run, length(), false)) ++run;
        line.text += ruler.look(run).metrics->character_set().to_unicode((*this)[at]);
    }
    if (std::ranges::none_of(line.text, RunsToTheLeft)) return {};

    ruler.begin_at(start);
    const Spread spread = spread_of(segment);
    for (int32_t at = start; at <= end; ++at) line.edges.push_back(x_of(segment, spread, ruler, at));
    return line;
}

std::vector<double> FORMATTED_TEXT_BLOCK::leftward_carets(int32_t segment) const {
    const LeftwardLine line = leftward_line(segment, text_end_of(segment));
    return line.text.empty() ? std::vector<double>() : CaretsOnPaper(line.text, line.edges);
}

int32_t FORMATTED_TEXT_BLOCK::PtToText(EPOINT point, bool* at_line_end, bool before_line_break) const {
    const EPOINT origin = text_origin();
    point = {std::max(std::min(point.x - origin.x, extent_.right), extent_.left),
             std::max(std::min(point.y - origin.y, extent_.top), extent_.bottom)};
    const int32_t segment = lines_.HitTest(point);
    const int32_t start = lines_[segment].textIndex, end = text_end_of(segment);
    const Spread spread = spread_of(segment);
    TextRuler ruler(*this);
    ruler.begin_at(start);
    const auto x = [&](int32_t index) { return x_of(segment, spread, ruler, index); };

    // The last character whose left half the point doesn't reach is behind it.
    const bool below_all = segment + 1 == lines_.count() && point.y < lines_[segment].bounds.bottom;
    int32_t low = below_all ? end : start, high = end;
    while (low < high) {
        const int32_t middle = low + (high - low) / 2;
        if ((x(middle) + x(middle + 1)) / 2 <= double(point.x)) {
            low = middle + 1;
        } else {
            high = middle;
        }
    }
    if (const std::vector<double> carets = leftward_carets(segment); !carets.empty() && !below_all) {
        const auto distance = [&](double caret) { return std::abs(caret - double(point.x)); };
        low = start + int32_t(std::ranges::min_element(carets, {}, distance) - carets.begin());
    }
    const bool breaks = end > start && (*this)[end - 1] == u'\r';
    if (low == end && breaks && before_line_break) --low;
    const int32_t index = QuantizeToEmbed(low, 0);
    if (at_line_end) *at_line_end = index == end && end > start;
    return index;
}

FORMATTED_TEXT_BLOCK::Caret FORMATTED_TEXT_BLOCK::TextToPt(int32_t index, bool at_line_end) const {
    index = std::clamp(index, 0, length());
    const int32_t segment = lines_.FindSegment(index, at_line_end);
    const TEXTSEGMENT& line = lines_[segment];
    TextRuler ruler(*this);
    ruler.begin_at(line.textIndex);
    OVPU x = OVPU(x_of(segment, spread_of(segment), ruler, index));
    if (const std::vector<double> carets = leftward_carets(segment); !carets.empty())
        x = OVPU(carets[size_t(index - line.textIndex)]);
    // Behind blanks where a line wraps.
    if (!line.ends_paragraph) x = std::min(x, line.bounds.right);
    const EPOINT origin = text_origin();
    return {{origin.x + x, origin.y + line.baseline},
            origin.y + line.bounds.top,
            origin.y + line.bounds.bottom,
            segment};
}

int32_t FORMATTED_TEXT_BLOCK::PtToLine(EPOINT point) const {
    const EPOINT origin = text_origin();
    return lines_.FindLine(lines_.HitTest({point.x - origin.x, point.y - origin.y}));
}

FORMATTED_TEXT_BLOCK::TEXT_LINE_COORDS FORMATTED_TEXT_BLOCK::GetLineCoords(int32_t line) const {
    const TEXTSEGMENT& segment = lines_[std::max(lines_.GetLineStart(line), 0)];
    const OVPU y = text_origin().y;
    return {segment.bounds.top + y, segment.bounds.bottom + y, segment.baseline + y};
}

int32_t FORMATTED_TEXT_BLOCK::GetSegmentStartIndex(int32_t index, bool at_line_end) const {
    return lines_[lines_.FindSegment(index, at_line_end)].textIndex;
}
int32_t FORMATTED_TEXT_BLOCK::GetSegmentEndIndex(int32_t index, bool at_line_end) const {
    return text_end_of(lines_.FindSegment(index, at_line_end));
}

ERECT FORMATTED_TEXT_BLOCK::place_of(const TEXTSEGMENT& segment) const {
    const EPOINT origin = text_origin();
    return {segment.bounds.left + origin.x, segment.bounds.top + origin.y, segment.bounds.right + origin.x,
            segment.bounds.bottom + origin.y};
}

void FORMATTED_TEXT_BLOCK::CalcSelectionRegion(int32_t from, int32_t to, RECTLIST& region) const {
    region.SetSize(0);
    if (from >= to) return;
    const Caret first = TextToPt(from), last = TextToPt(to, true);
    for (int32_t segment = first.segment; segment <= last.segment; ++segment) {
        if (!shows(lines_[segment])) continue;
        ERECT place = place_of(lines_[segment]);
        place.right = std::min(place.right, GetBoundRect().right);
        const std::vector<double> carets = leftward_carets(segment);
        const bool leftwards = !carets.empty() && carets.front() > carets.back();
        const auto [begin, end] = leftwards ? std::pair(last, first) : std::pair(first, last);
        if (segment == begin.segment) place.left = std::max(place.left, begin.at.x);
        if (segment == end.segment) place.right = std::min(place.right, end.at.x);
        region.AddItem(place);
    }
}

RAW_TEXT_STREAM::Word FORMATTED_TEXT_BLOCK::FindWordContainingIndex(int32_t index, int32_t& start) const {
    start = GetSegmentStartIndex(index);
    for (;;) {
        const Word word = FindWord(start);
        if (word.end >= index || word.next == start) return word;
        start = word.next;
    }
}
