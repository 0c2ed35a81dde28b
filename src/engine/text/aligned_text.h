#pragma once

#include "engine/text/formatted_text.h"

// A text block that hangs on a point: one of its edges, or its middle, stays there however the text changes.
//
//     ALIGNED_TEXT_BLOCK text;
//     text.LoadAlignedTextBlock("Trio", x, y, kAlignCentre, kAlignTop, OrvenaFonts[kFontTextBlocks], color);
//     text.Draw();
class ALIGNED_TEXT_BLOCK : public FORMATTED_TEXT_BLOCK {
public:
    EPOINT m_Origin;
    HRZALIGN m_HorzAlign = kAlignLeft;
    VRTALIGN m_VertAlign = kAlignTop;

    // As the calls that load a FORMATTED_TEXT_BLOCK.
    bool LoadAlignedTextBlock(uint16_t id, OVPU x, OVPU y, HRZALIGN horizontal, VRTALIGN vertical,
                              EFONTIDX font, const ECOLOR& color);
    void LoadAlignedTextBlock(std::string_view caret_text, OVPU x, OVPU y, HRZALIGN horizontal,
                              VRTALIGN vertical, const ORVENAFONT& font, const ECOLOR& color,
                              JUSTIFY justify = kJustifyLeft, bool expand_single_word = false);
    using FORMATTED_TEXT_BLOCK::ReloadTextBlock;
    bool ReloadTextBlock(OVPU x, OVPU y, HRZALIGN horizontal, VRTALIGN vertical);

    void SetOrigin(EPOINT origin);
    void Align(OVPU x, OVPU y, HRZALIGN horizontal, VRTALIGN vertical);

protected:
    // After the extent changed.
    void Settle() override;
};
