#include "engine/text/formatted_text.h"

#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/syllables.h"
#include "engine/text/text_layout.h"

// ---- loading and saving

bool FORMATTED_TEXT_BLOCK::LoadFormattedTextBlock(uint16_t id, EFONTIDX font, const ECOLOR& color) {
    const TEXT_BLOCK_ENVIRON environ = m_Environ;
    Reset();
    m_Environ = environ;
    m_Color = color;
    m_DefaultStyle = {.font = OrvenaFonts[font],
                      .tracking = DefTextTracking,
                      .baselineShift = DefTextBaselineShift,
                      .superscript = DefTextSuperscript};
    if (id && !m_TextBlock.LoadNEWTEXTBLOCK(id)) return false;
    m_nTextBlockID = id;
    load_text();
    return true;
}

void FORMATTED_TEXT_BLOCK::LoadFormattedTextBlock(std::string_view caret_text, const ORVENAFONT& font,
                                                  const ECOLOR& color, JUSTIFY justify,
                                                  bool expand_single_word) {
    const TEXT_BLOCK_ENVIRON environ = m_Environ;
    Reset();
    m_Environ = environ;
    m_Color = color;
    m_DefaultStyle = {.font = font};
    m_TextBlock.SetJustify(justify);
    m_TextBlock.SetExpandSingleWord(expand_single_word);
    parse(caret_text);
}

bool FORMATTED_TEXT_BLOCK::ReloadTextBlock(uint16_t id) {
    if (!m_TextBlock.LoadNEWTEXTBLOCK(id) && id) return false;
    m_nTextBlockID = id;
    load_text();
    return true;
}

void FORMATTED_TEXT_BLOCK::ReloadTextBlock(std::string_view caret_text) { parse(caret_text); }

void FORMATTED_TEXT_BLOCK::load_text() {
    const int16_t kind = m_TextBlock.GetTextTag();
    const std::string_view text =
        m_TextBlock.rawText ? get_text(kind, m_TextBlock.rawText) : std::string_view();
    if (text.data()) m_DefaultStyle = {.font = GetDefaultSyllFont(kind)};
    parse(text);
}

void FORMATTED_TEXT_BLOCK::parse(std::string_view caret_text) {
    CaretTextToStream(caret_text);
    setup_shape();
    Format();
}

bool FORMATTED_TEXT_BLOCK::SaveTextBlock() {
    const int16_t kind = m_TextBlock.GetTextTag();
    if (m_TextBlock.rawText && length() == 0) {
        DeleteRawText(kind, m_TextBlock.rawText);
        m_TextBlock.rawText = 0;
    } else if (!m_TextBlock.rawText && length()) {
        m_TextBlock.rawText = GetNewTextBlockNumber(kind);
        if (!m_TextBlock.rawText) return false;
    }
    const uint16_t id = m_TextBlock.SaveNEWTEXTBLOCK(m_nTextBlockID);
    if (!id) return false;
    m_nTextBlockID = id;
    return !m_TextBlock.rawText || SaveRawTextBlock(kind, m_TextBlock.rawText);
}

void FORMATTED_TEXT_BLOCK::Reset() { *this = FORMATTED_TEXT_BLOCK(); }

// ---- how it is laid out

void FORMATTED_TEXT_BLOCK::SetWordWrap(bool on) {
    m_TextBlock.SetWordWrap(on);
    Format();
}

void FORMATTED_TEXT_BLOCK::SetLineSpacing(bool is_percent, int16_t value) {
    m_TextBlock.SetLineSpacingIsPercent(is_percent);
    m_TextBlock.lineSpacing = value;
    Format();
}

void FORMATTED_TEXT_BLOCK::SetJustify(JUSTIFY justify) {
    m_TextBlock.SetJustify(justify);
    Erase();
}

void FORMATTED_TEXT_BLOCK::SetNewTextBlock(const NEWTEXTBLOCK& block) {
    if (m_TextBlock.IsFrameDifferent(block)) {
        ReloadTextBlock(m_nTextBlockID);
    } else {
        m_TextBlock = block;
    }
}

void FORMATTED_TEXT_BLOCK::setup_shape() {
    shape_.reset();
    shape_offset_ = {};
    if (!m_TextBlock.shape) return;
    const auto path = std::make_shared<EGraphicsPath>();
    if (!path->LoadShape(int16_t(m_TextBlock.shape))) return;
    path->SetPathFloat(true);
    EOBJDATA not_drawn;
    not_drawn.StartOrvenaObject(kObjectShape);
    path->ProcessPath(0, 0, false);
    if (!IsEmpty(path->bounds) && m_TextBlock.IsNewPositioning()) {
        const ERECT bounds = GetRectOVPU(path->bounds);
        shape_offset_ = {-bounds.left, -bounds.top};
        path->ProcessPath(shape_offset_.x, shape_offset_.y, false);
    }
    not_drawn.EndOrvenaObject(false);
    if (!IsEmpty(path->bounds)) shape_ = path;
}

void FORMATTED_TEXT_BLOCK::Format() {
    Erase();
    TextLayout layout(*this, m_TextBlock, shape_.get());
    lines_.SetSize(0);
    layout.format(0, layout.first_line(), lines_);
    measure_extent();
    Erase();
}

void FORMATTED_TEXT_BLOCK::measure_extent() {
    extent_ = TextLayout(*this, m_TextBlock, shape_.get()).frame();
    if (!shape_ && !m_TextBlock.width) extent_.right = extent_.left + to_ovpu(lines_.GetMaxWidth());
    if (!shape_ && !m_TextBlock.height) extent_.bottom = lines_[lines_.count() - 1].bounds.bottom;
    Settle();
}

ERECT FORMATTED_TEXT_BLOCK::GetBoundRect() const {
    return {extent_.left + m_Offset.x, extent_.top + m_Offset.y, extent_.right + m_Offset.x,
            extent_.bottom + m_Offset.y};
}

OVPU FORMATTED_TEXT_BLOCK::GetFirstBaseline() const { return lines_[0].baseline; }
