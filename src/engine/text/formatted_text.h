#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/display/rect_list.h"
#include "engine/records/points.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/text/styled_text.h"
#include "engine/text/text_lines.h"
#include "engine/utility/rotation.h"

class EGraphicsPath;
class TextRuler;

// A styled text in lines: in a frame whose width and height are given or follow the text, or in a shape.
//
//     FORMATTED_TEXT_BLOCK text;
//     text.m_Environ.pageNumber = 3;
//     if (text.LoadFormattedTextBlock(id, kFontTextBlocks, ECOLOR_BLACK)) text.Draw();
//
// All places are in OVPU; y goes up. What a person sees and hits follows the scaling that is in force, so
// load, draw and ask at the same one.
class FORMATTED_TEXT_BLOCK : public STYLED_TEXT_STREAM {
public:
    uint16_t m_nTextBlockID = 0;     // of the stored block; 0: none yet
    NEWTEXTBLOCK m_TextBlock;        // how it is laid out; call Format() after a change
    ECOLOR m_Color = kColorOfBlock;  // of text that has none of its own; kColorOfBlock: the current one
    EPOINT m_Offset;                 // the place of its frame's top left corner
    EROTATION m_Rotation;            // that it is drawn in
    EPOINT m_RotationOrigin;

    // Without text, but with the line that one would begin on.
    FORMATTED_TEXT_BLOCK() { lines_.AddItem(TEXTSEGMENT{.ends_paragraph = true}); }

    // ---- loading and saving

    // False when there is no such block; 0 is an empty one. Text without a font of its own has that of its
    // kind, or else this one.
    bool LoadFormattedTextBlock(uint16_t id, EFONTIDX font, const ECOLOR& color);
    void LoadFormattedTextBlock(std::string_view caret_text, const ORVENAFONT& font, const ECOLOR& color,
                                JUSTIFY justify = kJustifyLeft, bool expand_single_word = false);
    // Again, with the looks and the surroundings of before.
    bool ReloadTextBlock(uint16_t id);
    void ReloadTextBlock(std::string_view caret_text);
    // Under its id, or a new one. An empty text is deleted from the document. False when there is no room.
    bool SaveTextBlock();
    void Reset();

    // ---- lines

    // Lays out all of it.
    void Format();
    void SetWordWrap(bool on);
    void SetLineSpacing(bool is_percent, int16_t value);
    void SetJustify(JUSTIFY justify);
    // Another layout for the same text. Blocks with another frame are loaded again.
    void SetNewTextBlock(const NEWTEXTBLOCK& block);

    const TEXT_SEGMENT_LIST& lines() const { return lines_; }
    bool HasShape() const { return shape_ != nullptr; }
    // Whether the place of a block can be that of one of its edges.
    bool IsAlignable() const { return !shape_ || m_TextBlock.IsNewPositioning(); }
    // What it covers: the frame, or the text where the frame follows it. Without the offset, and with it.
    const ERECT& GetExtentRect() const { return extent_; }
    ERECT GetBoundRect() const;
    OVPU GetFirstBaseline() const;  // without the offset
    void AdjustOffset(OVPU dx, OVPU dy) { m_Offset = {m_Offset.x + dx, m_Offset.y + dy}; }

    // ---- drawing, moved from its place

    void Draw(OVPU dx = 0, OVPU dy = 0) const;
    // Its frame alone.
    void DrawShape(OVPU dx = 0, OVPU dy = 0) const;

    // ---- places in the text
    //
    // Where a line wraps, its end and the start of the next one are the same index: `at_line_end` tells them
    // apart. Lines are counted from 0.

    struct Caret {
        EPOINT at;  // on the baseline
        OVPU top, bottom;
        int32_t segment = -1;
    };
    Caret TextToPt(int32_t index, bool at_line_end = false) const;
    // The nearest place between two characters, but never within an insert. Behind the text of a line that
    // ends with a line break: before it, or after it.
    int32_t PtToText(EPOINT point, bool* at_line_end = nullptr, bool before_line_break = true) const;
    int32_t PtToLine(EPOINT point) const;

    struct TEXT_LINE_COORDS {
        OVPU top, bottom, baseline;
    };
    TEXT_LINE_COORDS GetLineCoords(int32_t line) const;
    int32_t GetSegmentStartIndex(int32_t index, bool at_line_end = false) const;
    int32_t GetSegmentEndIndex(int32_t index, bool at_line_end = false) const;
    // The places of the characters [from, to), to show them selected.
    void CalcSelectionRegion(int32_t from, int32_t to, RECTLIST& region) const;
    // The word around an index, which a double click selects; its start too.
    Word FindWordContainingIndex(int32_t index, int32_t& start) const;

    // ---- editing: only the lines that change are laid out again

    int32_t ReplaceTextStream(int32_t from, int32_t to, const STYLED_TEXT_STREAM& text) override;
    void ApplyStyleToRange(int32_t from, int32_t to, const TEXTSTYLE& style, const TEXT_STYLE_MASK& mask,
                           APPLY_STYLE_MODE mode) override;

protected:
    // A place on the page shows something else now. Whoever shows a block that is edited has it painted.
    virtual void EraseRect(const ERECT&) {}
    void Erase() { erase(GetBoundRect(), frame_reach()); }
    // Finds its offset after the lines changed.
    virtual void Settle() {}

private:
    void parse(std::string_view caret_text);
    void load_text();
    void setup_shape();
    void measure_extent();
    // How far the line around it reaches beyond the block; 0 when none is drawn.
    OVPU frame_reach() const;
    void erase(const ERECT& place, OVPU around = 0);

    // How the text of a segment is spread over its width. Places are without the block's offset.
    struct Spread {
        double start = 0;                // the x of its first character
        double word = 0, character = 0;  // added at the blanks from `first` to `last`, and between characters
        int32_t first = 0, last = 0;
    };
    Spread spread_of(int32_t segment) const;
    double x_of(int32_t segment, const Spread& spread, TextRuler& ruler, int32_t index) const;
    // The characters of a segment up to an index, and their edges as typed, if some run from right to left;
    // else none.
    struct LeftwardLine {
        std::u16string text;
        std::vector<double> edges;
    };
    LeftwardLine leftward_line(int32_t segment, int32_t end) const;
    // Where carets stand then from the first character on.
    std::vector<double> leftward_carets(int32_t segment) const;
    int32_t text_end_of(int32_t segment) const;
    EPOINT text_origin() const;
    ERECT place_of(const TEXTSEGMENT& segment) const;
    bool shows(const TEXTSEGMENT& segment) const;
    void draw_segment(int32_t segment, TextRuler& ruler, OVPU dx, OVPU dy) const;

    // After the characters [from, old_to) became [from, new_to).
    void format_edited(int32_t from, int32_t old_to, int32_t new_to);

    TEXT_SEGMENT_LIST lines_;
    ERECT extent_;
    std::shared_ptr<const EGraphicsPath> shape_;
    EPOINT shape_offset_;  // brings its top left corner to the origin
};
