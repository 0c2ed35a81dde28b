#include <algorithm>

#include "engine/text/formatted_text.h"
#include "engine/text/text_layout.h"

int32_t FORMATTED_TEXT_BLOCK::ReplaceTextStream(int32_t from, int32_t to, const STYLED_TEXT_STREAM& text) {
    const bool between = from >= to;
    from = QuantizeToEmbed(from, between ? 0 : -1);
    to = between ? from : QuantizeToEmbed(to, 1);
    const int32_t inserted = STYLED_TEXT_STREAM::ReplaceTextStream(from, to, text);
    if (inserted || from != to) format_edited(from, to, from + inserted);
    return inserted;
}

void FORMATTED_TEXT_BLOCK::ApplyStyleToRange(int32_t from, int32_t to, const TEXTSTYLE& style,
                                             const TEXT_STYLE_MASK& mask, APPLY_STYLE_MODE mode) {
    STYLED_TEXT_STREAM::ApplyStyleToRange(from, to, style, mask, mode);
    from = QuantizeToEmbed(from, -1);
    to = QuantizeToEmbed(to, 1);
    if (from < to) format_edited(from, to, to);
}

void FORMATTED_TEXT_BLOCK::format_edited(int32_t from, int32_t old_to, int32_t new_to) {
    const ERECT bound_before = GetBoundRect();

    // A word that became shorter can go up a line.
    int32_t word = from;
    while (word > 0 && (*this)[word - 1] > u' ') --word;
    int32_t first = lines_.FindSegment(word, true);
    while (first > 0 && !lines_[first].begins_line) --first;
    if (first > 0) --first;
    while (first > 0 && !lines_[first].begins_line) --first;

    int32_t unedited = lines_.count();  // the first segment that begins behind the edit
    while (unedited > 0 && lines_[unedited - 1].textIndex >= old_to) --unedited;
    for (TEXTSEGMENT& segment : lines_)
        if (segment.textIndex > from)
            segment.textIndex = std::max(segment.textIndex + new_to - old_to, new_to);

    // As soon as a line ends where one ended before, those below it are the same as before.
    int32_t end = lines_.count();
    const auto meets = [&](const TEXTSEGMENT& last, int32_t next) {
        if (next < new_to || next >= length()) return false;
        const int32_t old = lines_.FindSegment(last.textIndex);
        if (old < first || old + 1 < unedited || lines_.GetLineEnd(old) != old ||
            lines_[old].textIndex != last.textIndex || lines_[old].bounds != last.bounds ||
            text_end_of(old) != next)
            return false;
        end = old + 1;
        return true;
    };
    TextLayout layout(*this, m_TextBlock, shape_.get());
    TEXT_SEGMENT_LIST lines;
    const int32_t start = lines_[first].textIndex;
    layout.format(start, first ? layout.line_below(lines_[first].bounds.top, start) : layout.first_line(),
                  lines, meets);

    // What is as it was, in the same place and with the same text, needs no painting.
    const auto was_edited = [&](int32_t at, int32_t text_end) { return at < new_to + 1 && text_end >= from; };
    RECTLIST changed;
    const auto note = [&](const TEXT_SEGMENT_LIST& some, int32_t a, int32_t b,
                          const TEXT_SEGMENT_LIST& others) {
        for (int32_t i = a; i < b; ++i) {
            const int32_t text_end = i + 1 < some.count() ? some[i + 1].textIndex : length();
            const int32_t other = others.FindSegment(some[i].textIndex);
            if (was_edited(some[i].textIndex, text_end) || other < 0 || !(others[other] == some[i]))
                changed.AddItem(place_of(some[i]));
        }
    };
    note(lines_, first, end, lines);
    note(lines, 0, lines.count(), lines_);
    lines_.ReplaceItems(first, end - first, lines.count(), lines.storage());
    measure_extent();

    // The block or its frame can have moved, and lines of one that is as wide as its text follow the widest.
    const ERECT bound = GetBoundRect();
    if (bound.left != bound_before.left || bound.top != bound_before.top ||
        (bound.right != bound_before.right && m_TextBlock.GetJustify() != kJustifyLeft) ||
        (bound != bound_before && frame_reach() != 0)) {
        erase(bound_before, frame_reach());
        Erase();
    } else {
        for (const ERECT& place : changed) erase(place);
    }
}
