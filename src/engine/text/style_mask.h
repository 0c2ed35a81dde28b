#pragma once

#include <bitset>
#include <cstdint>

#include "engine/records/text_style.h"

// The attributes of a text style. Effects are 2 above their place in ORVENAFONT::effects.
enum TextStyleBit {
    kStyleFont = 0,
    kStyleSize = 1,
    kStyleBold = 2,
    kStyleItalic = 3,
    kStyleUnderline = 4,
    kStyleStrikeout = 7,
    kStyleAbsolute = 8,
    kStyleHidden = 9,
    kStyleColor = 10,
    kStyleTracking = 11,
    kStyleBaselineShift = 12,
    kStyleSuperscript = 13,
    kStyleBits = 14,
};

inline constexpr int16_t kLargestFontSize = 999;  // points

enum APPLY_STYLE_MODE : int32_t {
    kApplyStyle = 0,
    kAddToSize = 1,  // changes the size alone, by the size of the style
};

// Attributes of a style: which ones to change, or which ones are the same all over a selection.
class TEXT_STYLE_MASK : public std::bitset<kStyleBits> {
public:
    TEXT_STYLE_MASK() = default;
    explicit TEXT_STYLE_MASK(bool value) {
        if (value) set();
    }

    // Bold, italic, underline and strikeout.
    void SetAllEFXFaceBits(bool on);
    bool AreAllEFXFaceBitsOn() const;
    // Those, the font, its size and the other effects.
    void SetAllOrvenaFontBits(bool on);
    // The effects, as ORVENAFONT has them.
    uint16_t GetEFXBits() const;

    void ApplyStyle(TEXTSTYLE& target, const TEXTSTYLE& source, APPLY_STYLE_MODE mode = kApplyStyle) const;

    // Gives this value to each attribute in which the two differ.
    void DiffStyles(const ORVENAFONT& a, const ORVENAFONT& b, bool value);
    void DiffStyles(const TEXTSTYLE& a, const TEXTSTYLE& b, bool value);
};
