#include "engine/engraving/expressions/text_expression.h"

#include "engine/engraving/signs/enclosures.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/score/performance/exec_shape.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/others.h"
#include "engine/text/caret_text.h"

std::string with_carets_doubled(std::string_view text) {
    std::string result;
    for (const char c : text) result.append(c == '^' ? 2 : 1, c);
    return result;
}

// ---- loading and saving

TextExpression::TextExpression() {
    enclosure.ResetEnclosure();
    text.m_DefaultStyle = {.font = OrvenaFonts[kFontExpressions]};
    text.m_TextBlock.SetTextTag(kExpressionText);
}

bool TextExpression::load_records(int16_t from) {
    *this = {};
    if (!TextExprDef::LoadTextExpression(from)) return false;
    number = from;
    if (has(kTextHasEnclosure) && !LoadOther(kTextExpressionEnclosureTag, uint16_t(from), 0, &enclosure)) {
        enclosure.ResetEnclosure();
        set_bits(exprFlags, kTextHasEnclosure, false);
    }
    return true;
}

void TextExpression::show_values() { text.m_Environ = {GetValueDisplay(), playValue2, playValue3}; }

bool TextExpression::LoadTextExpressionForDrawing(int16_t from) {
    if (!load_records(from)) return false;
    show_values();
    if (text.LoadFormattedTextBlock(content, kFontExpressions, kColorOfBlock)) return true;
    *this = {};
    return false;
}

bool TextExpression::LoadTextExpression(int16_t from) {
    if (!LoadTextExpressionForDrawing(from)) return false;
    load_extras(kTextExpressions, from);
    return true;
}

bool TextExpression::LoadTextExpressionForDiffing(int16_t from) {
    if (!load_records(from)) return false;
    load_extras(kTextExpressions, from);
    return true;
}

void TextExpression::SaveTextExpression(int16_t to) {
    if (to <= 0) return;
    if (has(kTextHasEnclosure))
        SaveOther(kTextExpressionEnclosureTag, uint16_t(to), 0, &enclosure);
    else
        DeleteOthersMultiple(kTextExpressionEnclosureTag, uint16_t(to));
    // One that was loaded without its text keeps it.
    if (text.m_nTextBlockID || !content) {
        text.m_TextBlock.SetTextTag(kExpressionText);
        if (text.SaveTextBlock()) content = text.m_nTextBlockID;
    }
    TextExprDef::SaveTextExpression(to);
    save_extras(kTextExpressions, to);
    number = to;
}

void TextExpression::SetText(const ORVENAFONT& font, std::string_view caret_text) {
    SetCaretText(CreateFontFormatString(font.id) + CreateSizeFormatString(font.size) +
                 CreateEfxFormatString(font.effects) + std::string(caret_text));
}

void TextExpression::SetCaretText(std::string_view caret_text) {
    show_values();
    text.ReloadTextBlock(caret_text);
}

// ---- stored ones

bool TextExpression::Delete(int16_t number) {
    TextExprDef definition;
    if (!definition.LoadTextExpression(number)) return false;
    DeleteTextBlock(definition.text_block());
    if (definition.has(kHasExecShape)) EXECSHAPE::DeleteExecShape(definition.playValue);
    return kTextExpressions.delete_records(number);
}

void TextExpression::DeleteLibraryElementAndClose(int16_t number) {
    if (Delete(number)) kTextExpressions.close_gap(number);
}

int16_t TextExpression::DuplicateTextExpression(int16_t from, int16_t to) {
    TextExprDef copy;
    if (!to) to = GetNewTextExpressionCmper();
    if (!to || to == from || !copy.LoadTextExpression(from)) return 0;
    kTextExpressions.copy_records(from, to);
    copy.content = CopyTextBlock(copy.content);
    if (copy.has(kHasExecShape)) copy.playValue = EXECSHAPE::DuplicateExecShape(copy.playValue);
    copy.SaveTextExpression(to);
    return to;
}

bool TextExpression::IsEquivalent(const TextExpression& a, const TextExpression& b) {
    return TextExprDef::IsEquivalent(a, b) && (!a.has(kTextHasEnclosure) || a.enclosure == b.enclosure) &&
           a.has_extras_of(b);
}

// ---- drawing

OVPU TextExpression::DrawTextExpression(OVPU x, OVPU y, SignMode mode) const {
    if (!text.lines().count()) return x;
    const ERECT& extent = text.GetExtentRect();
    if (mode == kDrawSign) text.Draw(x - extent.left, y - text.GetFirstBaseline());
    return x + extent.right - extent.left;
}

// The height is that of the ink: lines have room for accents and descenders, which would leave a letter off
// the middle of its enclosure, and those of the music font are several staves high.
ERECT TextExpression::covered(OVPU x, OVPU y) const {
    const MeasureScope no_ink;
    EOBJDATA drawn;
    drawn.StartOrvenaObject(kObjectTextBlock);
    const OVPU end = DrawTextExpression(x, y);
    drawn.EndOrvenaObject(false);
    const EBOUNDRECT ink = drawn.GetBoundRect();
    if (IsEmpty(ink)) return {x, y, end, y};
    const double scale = GState::CurGState.document_scaling / 100;
    return {x, to_ovpu(ink.top / scale), end, to_ovpu(ink.bottom / scale)};
}

OVPU TextExpression::DrawAlignedTextExpressionAndEnclosure(OVPU x, OVPU y, HORZ_EXPR_ALIGN justify,
                                                           ERECT* enclosed) const {
    x -= justified(DrawTextExpression(0, y, kMeasureSign), justify);
    if (has(kTextHasEnclosure)) {
        const ERECT box = DrawEnclosure(enclosure, covered(x, y), kDrawSign);
        if (enclosed) *enclosed = box;
    }
    return DrawTextExpression(x, y);
}
