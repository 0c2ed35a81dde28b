#include "engine/text/aligned_text.h"

bool ALIGNED_TEXT_BLOCK::LoadAlignedTextBlock(uint16_t id, OVPU x, OVPU y, HRZALIGN horizontal,
                                              VRTALIGN vertical, EFONTIDX font, const ECOLOR& color) {
    if (!LoadFormattedTextBlock(id, font, color)) return false;
    Align(x, y, horizontal, vertical);
    return true;
}

void ALIGNED_TEXT_BLOCK::LoadAlignedTextBlock(std::string_view caret_text, OVPU x, OVPU y,
                                              HRZALIGN horizontal, VRTALIGN vertical, const ORVENAFONT& font,
                                              const ECOLOR& color, JUSTIFY justify, bool expand_single_word) {
    LoadFormattedTextBlock(caret_text, font, color, justify, expand_single_word);
    Align(x, y, horizontal, vertical);
}

bool ALIGNED_TEXT_BLOCK::ReloadTextBlock(OVPU x, OVPU y, HRZALIGN horizontal, VRTALIGN vertical) {
    if (!ReloadTextBlock(m_nTextBlockID)) return false;
    Align(x, y, horizontal, vertical);
    return true;
}

void ALIGNED_TEXT_BLOCK::Align(OVPU x, OVPU y, HRZALIGN horizontal, VRTALIGN vertical) {
    m_Origin = {x, y};
    m_HorzAlign = horizontal;
    m_VertAlign = vertical;
    Settle();
}

void ALIGNED_TEXT_BLOCK::SetOrigin(EPOINT origin) {
    AdjustOffset(origin.x - m_Origin.x, origin.y - m_Origin.y);
    m_Origin = origin;
}

void ALIGNED_TEXT_BLOCK::Settle() {
    m_Offset = m_Origin;
    if (!IsAlignable()) return;
    const ERECT& r = GetExtentRect();
    const auto edge = [](int32_t align, OVPU first, OVPU last) {
        return align == kAlignRight ? last : align == kAlignCentre ? (first + last) / 2 : first;
    };
    AdjustOffset(-edge(m_HorzAlign, r.left, r.right), -edge(m_VertAlign, r.top, r.bottom));
}
