#include "engine/text/text_layout.h"

#include <algorithm>

#include "engine/graphics/contexts/bounds.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/text/styled_text.h"

namespace {

constexpr OVPU kLargestFrame = 48 * 288;

// With absolute spacing a line reaches four fifths of it above its baseline, and one below.
int32_t above(int16_t spacing) { return 4 * spacing / 5; }
int32_t below(int16_t spacing) { return spacing / 5; }

}  // namespace

TextLayout::TextLayout(const STYLED_TEXT_STREAM& text, const NEWTEXTBLOCK& block, const EGraphicsPath* shape)
    : text_(text), block_(block), shape_(shape), ruler_(text) {
    if (shape) {
        frame_ = GetRectOVPU(shape->bounds);
    } else {
        frame_ = {0, 0, block.width ? OVPU(block.width) : kLargestFrame,
                  -(block.height ? OVPU(block.height) : kLargestFrame)};
    }
}

bool TextLayout::has_absolute_spacing() const {
    return block_.lineSpacing != 0 && !block_.GetLineSpacingIsPercent();
}

// ---- where lines stand

TextLayout::Line TextLayout::first_line() {
    if (has_absolute_spacing()) {
        const OVPU baseline = frame_.top - OVPU(block_.lineSpacing);
        return {baseline + OVPU(above(block_.lineSpacing)), baseline};
    }
    if (block_.IsNewPositioning()) {
        Line line = line_below(frame_.top, 0);
        if (shape_) line.baseline -= to_ovpu(OFIX(block_.frame_inset()));
        return line;
    }
    const TextLook usual = TextLook::of({.style = text_.m_DefaultStyle});
    const OVPU height = usual.ascent + usual.descent;
    const int32_t percent = block_.lineSpacing > 0 ? block_.lineSpacing : 100;
    const OVPU baseline = frame_.top - scaled(height, percent, 100);
    return {baseline + height, baseline};
}

TextLayout::Line TextLayout::line_below(OVPU top, int32_t at) {
    if (has_absolute_spacing()) return {top, top - OVPU(above(block_.lineSpacing))};
    return {top, top - ruler_.height(at, at).ascent};
}

TextLayout::Line TextLayout::next_line(int32_t at, Line line, OVPU bottom) {
    const int16_t spacing = block_.lineSpacing;
    if (has_absolute_spacing()) return line_below(line.baseline - OVPU(spacing) + OVPU(above(spacing)), at);
    return line_below(spacing ? line.top - scaled(line.top - bottom, spacing, 100) : bottom, at);
}

void TextLayout::find_sections(OVPU y) {
    sections_.SetSize(0);
    if (shape_ && shape_->PackTextLineIntersections(y, OFIX(block_.frame_inset()), sections_)) return;
    // Within a shape, a line that meets it nowhere has no room.
    const bool no_room = shape_ && y >= frame_.bottom;
    sections_.AddItem(Section{frame_.left, no_room ? frame_.left : frame_.right});
}

// ---- lines

void TextLayout::format(int32_t at, Line line, TEXT_SEGMENT_LIST& lines, const Done& done) {
    const int32_t length = text_.length();
    while (at < length && line.top >= frame_.bottom) {
        const int32_t first = lines.count();
        const int32_t next = format_line(at, line, lines);
        if (lines.count() == first) {
            const TextRuler::Height height = ruler_.height(at, at);
            const Line lower = next_line(at, line, line.top - height.ascent - height.descent);
            if (lower.baseline >= line.baseline) break;
            line = lower;
            continue;
        }
        const std::span<TEXTSEGMENT> segments(lines.begin() + first, lines.end());
        OVPU bottom = line.baseline - OVPU(below(block_.lineSpacing));
        if (!has_absolute_spacing())
            bottom = std::ranges::min(segments, {}, [](const TEXTSEGMENT& s) {
                         return s.bounds.bottom;
                     }).bounds.bottom;
        for (TEXTSEGMENT& segment : segments) {
            segment.bounds.bottom = bottom;
            segment.begins_line = &segment == segments.data();
        }
        at = next;
        if (done && done(segments.back(), at)) return;
        if (at >= length && !text_.LineBreakAtEnd()) return;
        line = next_line(at, line, bottom);
    }
    add_empty_line(at, line, lines);
}

void TextLayout::add_empty_line(int32_t at, Line line, TEXT_SEGMENT_LIST& lines) {
    TEXTSEGMENT segment{.textIndex = at, .baseline = line.baseline};
    segment.bounds = {frame_.left, line.top, frame_.right, line.baseline - ruler_.height(at, at).descent};
    segment.ends_paragraph = true;
    segment.overflows = at < text_.length();
    lines.AddItem(segment);
}

int32_t TextLayout::format_line(int32_t start, Line line, TEXT_SEGMENT_LIST& segments) {
    const int32_t first = segments.count();
    find_sections(line.baseline);
    int32_t at = start;
    for (int32_t i = 0; i < sections_.count(); ++i) {
        TEXTSEGMENT segment;
        const Filled filled = fill(at, sections_[i], line, segment);
        if (filled.end > at) segments.AddItem(segment);
        if (filled.needs_room) {
            TEXT_SEGMENT_LIST lower;
            const int32_t end = format_line(start, {line.top, filled.baseline}, lower);
            if (end <= filled.end) return filled.end;
            segments.SetSize(first);
            segments.AddItems(lower);
            return end;
        }
        if (filled.end == at) break;
        at = filled.end;
        if (filled.ends_line) break;
    }
    return at;
}

TextLayout::Filled TextLayout::fill(int32_t start, Section section, Line line, TEXTSEGMENT& segment) {
    segment = {.textIndex = start, .baseline = line.baseline};
    segment.bounds = {section.left, line.top, section.right, line.baseline};
    const double room = double(section.right - section.left);
    const std::u16string_view text = text_.characters();
    const auto is_letter = [&](int32_t at) { return text[size_t(at)] > u' '; };
    ruler_.begin_at(start);

    // Without word wrap, and in words that are wider than a line, it breaks between any two characters.
    bool by_character = !block_.GetWordWrap();
    for (int32_t at = start;;) {
        RAW_TEXT_STREAM::Word word;
        if (by_character && at < text_.length() && is_letter(at) &&
            (at + 1 == text_.length() || is_letter(at + 1))) {
            word = {at + 1, at + 1};
        } else {
            word = text_.FindWord(at);
        }
        if (word.next == at) {
            segment.ends_paragraph = true;
            return {at, true};
        }
        const double width = ruler_.x(word.end);
        if (at > start) {
            if (word.next > word.end && block_.GetWordWrap()) by_character = false;
        } else if (width >= room && !by_character) {
            by_character = true;
            continue;
        }
        const TextRuler::Height height = ruler_.height(at, word.end);
        // The next word counts even if it then goes to the next line: the old layouts have it so.
        if (!has_absolute_spacing() && line.top < line.baseline + height.ascent)
            return {at, true, true, line.top - height.ascent};
        if (!word.line_break && width >= room) return {at};
        segment.bounds.bottom = std::min(segment.bounds.bottom, line.baseline - height.descent);
        if (word.line_break) {
            segment.ends_paragraph = true;
            return {word.next, true};
        }
        segment.width = to_ofix(float(width));
        at = word.next;
    }
}
