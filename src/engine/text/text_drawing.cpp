#include <algorithm>

#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/fonts/text_order.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/text/asks.h"
#include "engine/text/formatted_text.h"
#include "engine/text/text_objects.h"
#include "engine/text/text_ruler.h"

namespace {

// Other programs keep a text as one object when the output says so; it lasts as long as this.
class TextObject {
public:
    explicit TextObject(const FORMATTED_TEXT_BLOCK& text, OVPU dx, OVPU dy)
        : open_(GState::CurGState.output_state & kOutputPostScript && gIllustratorOpts.areaText &&
                BeginTextObject(text, dx, dy)) {}
    ~TextObject() {
        if (open_) EndTextObject();
    }
    TextObject(const TextObject&) = delete;
    TextObject& operator=(const TextObject&) = delete;

private:
    bool open_;
};

}  // namespace

void FORMATTED_TEXT_BLOCK::Draw(OVPU dx, OVPU dy) const {
    const GState& s = GState::CurGState;
    const ERECT r = GetBoundRect();
    if (!s.IsScreen() && (s.IsInVertClip(r.top + dy, r.bottom + dy) != GState::kInBand ||
                          s.IsInHorzClip(r.left + dx, r.right + dx) != GState::kInBand))
        return;
    const SAVEFONT font;
    DrawShape(dx, dy);
    const TextObject object(*this, dx, dy);
    TextRuler ruler(*this);
    for (int32_t segment = 0; segment < lines_.count(); ++segment)
        if (shows(lines_[segment])) draw_segment(segment, ruler, dx, dy);
}

void FORMATTED_TEXT_BLOCK::DrawShape(OVPU dx, OVPU dy) const {
    if (!m_TextBlock.GetShowShape()) return;
    if (shape_) {
        EGraphicsPath(*shape_).ProcessPath(shape_offset_.x + m_Offset.x + dx,
                                           shape_offset_.y + m_Offset.y + dy, true);
    } else if (const OFIX line = OFIX(m_TextBlock.frame_line_width()); line != 0) {
        const OVPU out = to_ovpu(OFIX(m_TextBlock.frame_inset())) + to_ovpu(line) / 2;
        const ERECT r = GetBoundRect();
        GetGraphicsContext().EGC_Rectangle(
            EFRECT(r.left - out + dx, r.top + out + dy, r.right + out + dx, r.bottom - out + dy), line,
            false);
    }
}

OVPU FORMATTED_TEXT_BLOCK::frame_reach() const {
    const OFIX line = OFIX(m_TextBlock.frame_line_width());
    if (shape_ || !m_TextBlock.GetShowShape() || line == 0) return 0;
    return std::max(to_ovpu(OFIX(m_TextBlock.frame_inset())), OVPU(0)) + to_ovpu(line) + 1;
}

void FORMATTED_TEXT_BLOCK::erase(const ERECT& place, OVPU around) {
    constexpr OVPU kSlant = 8, kAccent = 2;  // how far letters stick out of their line
    const OVPU x = std::max(around, kSlant), y = std::max(around, kAccent);
    EraseRect({place.left - x, place.top + y, place.right + x, place.bottom - y});
}

bool FORMATTED_TEXT_BLOCK::shows(const TEXTSEGMENT& segment) const {
    if (segment.overflows) return false;
    if (!shape_ && !m_TextBlock.height) return true;
    if (shape_ && !m_TextBlock.IsNewPositioning()) return segment.baseline >= extent_.bottom;
    return segment.bounds.bottom >= extent_.bottom;
}

EPOINT FORMATTED_TEXT_BLOCK::text_origin() const {
    return {m_Offset.x + OVPU(m_TextBlock.textX), m_Offset.y + OVPU(m_TextBlock.textY)};
}

int32_t FORMATTED_TEXT_BLOCK::text_end_of(int32_t segment) const {
    const TEXTSEGMENT* next = lines_.GetItemPtr(segment + 1);
    return next ? next->textIndex : length();
}

FORMATTED_TEXT_BLOCK::Spread FORMATTED_TEXT_BLOCK::spread_of(int32_t index) const {
    const TEXTSEGMENT& segment = lines_[index];
    Spread spread{.start = double(segment.bounds.left)};
    const JUSTIFY justify = m_TextBlock.GetJustify();
    if (justify == kJustifyLeft || segment.overflows) return spread;

    // The lines of a block that is as wide as its text go by the widest one.
    const bool has_width = shape_ || m_TextBlock.width;
    const double width = double(EFLOAT(segment.width));
    const double room = (has_width ? double(segment.bounds.right - segment.bounds.left)
                                   : double(EFLOAT(lines_.GetMaxWidth()))) -
                        width;
    if (justify == kJustifyRight) {
        spread.start += room;
    } else if (justify == kJustifyCentre) {
        spread.start += room / 2;
    } else if (justify == kJustifyFullAlways || !segment.ends_paragraph) {
        const std::u16string_view text =
            characters().substr(size_t(segment.textIndex), size_t(text_end_of(index) - segment.textIndex));
        const auto is_letter = [](char16_t code) { return code > u' '; };
        const auto first = std::ranges::find_if(text, is_letter);
        const auto last = std::find_if(text.rbegin(), text.rend(), is_letter).base();
        if (first >= last) return spread;
        spread.first = segment.textIndex + int32_t(first - text.begin());
        spread.last = segment.textIndex + int32_t(last - text.begin());
        const int32_t blanks = m_TextBlock.GetWordWrap() ? CountSpaces(spread.first, spread.last) : 0;
        const int32_t gaps = spread.last - segment.textIndex - 1;
        if (blanks) {
            spread.word = room / blanks;
        } else if (m_TextBlock.GetExpandSingleWord() && gaps > 0) {
            spread.character = room / gaps;
        }
    }
    return spread;
}

double FORMATTED_TEXT_BLOCK::x_of(int32_t segment, const Spread& spread, TextRuler& ruler,
                                  int32_t index) const {
    double x = spread.start + ruler.x(index);
    if (spread.word != 0) x += spread.word * CountSpaces(spread.first, std::min(index, spread.last));
    if (spread.character != 0)
        x += spread.character * (std::min(index, spread.last - 1) - lines_[segment].textIndex);
    return x;
}

void FORMATTED_TEXT_BLOCK::draw_segment(int32_t segment, TextRuler& ruler, OVPU dx, OVPU dy) const {
    const int32_t start = lines_[segment].textIndex;
    int32_t end = text_end_of(segment);
    // Blanks where a line wraps would stick out when they are underlined.
    while (!lines_[segment].ends_paragraph && end > start && (*this)[end - 1] <= u' ') --end;
    const EPOINT origin = text_origin();
    const Spread spread = spread_of(segment);
    const SAVECOLOR saved;
    const ECOLOR usual = m_Color == kColorOfBlock ? OrvenaColor() : m_Color;
    EGraphicsContext& context = GetGraphicsContext();
    ruler.begin_at(start);
    int32_t run = runs().FindStyleRun(start, false);
    // In one style a line without tabs is drawn as a whole, and ordered then.
    const bool in_one_piece = runs().GetRunEnd(run, length(), false) >= end &&
                              characters().find(u'\t', size_t(start)) >= size_t(end);
    const LeftwardLine line = in_one_piece ? LeftwardLine() : leftward_line(segment, end);
    const std::vector<LetterOnPaper> letters = LettersOnPaper(line.text, line.edges);
    const auto level = [&](int32_t at) { return letters.empty() ? 0 : letters[size_t(at - start)].level; };

    // Pieces in one style and direction, without tabs and line breaks, and blanks that are spread apart from
    // others.
    const auto is_cut = [this](int32_t at) { return (*this)[at] == u'\t' || (*this)[at] == u'\r'; };
    for (int32_t at = start, next; at < end; at = next) {
        if (at >= runs().GetRunEnd(run, length(), false)) ++run;
        next = at + 1;
        if (is_cut(at)) continue;
        const int32_t run_end = std::min(runs().GetRunEnd(run, length(), false), end);
        while (next < run_end && !is_cut(next) && next != spread.first && next != spread.last &&
               level(next) == level(at))
            ++next;

        const TextLook& look = ruler.look(run);
        SetTrueOrvenaColor(look.color == kColorOfBlock ? usual : look.color);
        context.font.SetFont(look.font);
        const bool spreads = at >= spread.first && next <= spread.last;
        const TextSpacing spacing{.character = float(look.tracking + spread.character),
                                  .word = spreads ? float(spread.word) : 0,
                                  .at_ends = true};
        // The last letter of a piece that runs to the left is its first on paper.
        const bool leftward = level(at) % 2;
        const double left = letters.empty() ? x_of(segment, spread, ruler, at)
                                            : letters[size_t((leftward ? next - 1 : at) - start)].left;
        FPOINT place{float(origin.x + dx) + float(left) + look.before,
                     float(origin.y + dy + lines_[segment].baseline) + look.raise};
        const std::u16string text =
            leftward ? kRunsToTheLeftMark + line.text.substr(size_t(at - start), size_t(next - at))
                     : std::u16string(characters().substr(size_t(at), size_t(next - at)));
        m_Rotation.RotateShapePoint(place, {float(m_RotationOrigin.x), float(m_RotationOrigin.y)}, kRotate);
        context.EGC_RotatedStringWide(text, place, m_Rotation, false, leftward ? kTextUnicode : kTextOfFont,
                                      spacing);
    }
}
