#pragma once

#include <functional>
#include <vector>

#include "engine/graphics/paths/shape_path.h"
#include "engine/text/text_lines.h"
#include "engine/text/text_ruler.h"

struct NEWTEXTBLOCK;

// Breaks a styled text into lines. They are laid out from any line on, so that an edit costs only the lines
// that it changes.
class TextLayout {
public:
    // `shape` is that which the text flows in, or null.
    TextLayout(const STYLED_TEXT_STREAM& text, const NEWTEXTBLOCK& block, const EGraphicsPath* shape);

    // Where lines can stand. A frame without a width or height is as large as any page.
    const ERECT& frame() const { return frame_; }

    // Appends all lines from one on, which begins with this character. Stops behind a line for which `done`
    // answers true; it gets the line's last segment and where the next line begins.
    using Done = std::function<bool(const TEXTSEGMENT& last, int32_t next)>;
    struct Line {
        OVPU top, baseline;
    };
    void format(int32_t at, Line line, TEXT_SEGMENT_LIST& lines, const Done& done = {});
    Line first_line();
    Line line_below(OVPU top, int32_t at);

private:
    using Section = EGraphicsPath::TEXTISECT;

    void find_sections(OVPU y);
    Line next_line(int32_t at, Line line, OVPU bottom);
    // Answer the index behind what had room.
    int32_t format_line(int32_t start, Line line, TEXT_SEGMENT_LIST& segments);
    struct Filled {
        int32_t end;
        bool ends_line = false;
        bool needs_room = false;  // the next word is too tall: the baseline has to be this one
        OVPU baseline = 0;
    };
    Filled fill(int32_t start, Section section, Line line, TEXTSEGMENT& segment);
    void add_empty_line(int32_t at, Line line, TEXT_SEGMENT_LIST& lines);
    // At 100 %, how far one baseline is from the next, when it doesn't follow the text.
    bool has_absolute_spacing() const;

    const STYLED_TEXT_STREAM& text_;
    const NEWTEXTBLOCK& block_;
    const EGraphicsPath* shape_;
    ERECT frame_;
    TextRuler ruler_;
    TMXLIST<Section> sections_;  // of the current line
};
