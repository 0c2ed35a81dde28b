#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "platform/drawing/fonts.h"

class CharacterSet;

namespace platform {
class Canvas;
}

// The measures of a document font in one style, by character codes. Screen, paper and hit test all take
// them from here: they are those of 64 points, never rounded to dots, and only multiplied by the size. So a
// text is equally wide everywhere. Lengths are in the unit of the size.
class CFontMetrics {
public:
    // `effects` as in ORVENAFONT. A missing music font is replaced by our own, never by letters.
    static const CFontMetrics& of(std::string_view family, const CharacterSet& set, uint16_t effects);

    float GetCharWidth(uint16_t code, float size) const;
    // What comes between two characters; mostly negative.
    float GetKerning(uint16_t first, uint16_t second, float size) const;
    bool IsKerningAvailable() const { return has_kerning_; }

    float ascent(float size) const { return ascent_ * size; }
    float descent(float size) const { return descent_ * size; }
    float leading(float size) const { return leading_ * size; }

    // 0 when the font lacks the character; another family lends it then.
    uint32_t GetGlyphIndex(uint16_t code) const;

    // Paints the character as wide as it is measured, its origin on the baseline.
    void draw(platform::Canvas& canvas, uint16_t code, platform::Point origin, float size,
              platform::Color color) const;

    // Whether it is a music font.
    bool names_glyphs() const;
    const CharacterSet& character_set() const { return set_; }

    // As the document asks for it: the machine can have another one instead.
    const std::string& family() const { return family_; }
    uint16_t style() const { return style_; }  // kFontBold, kFontItalic

    // For what goes by the font itself: PostScript name, outlines, tables.
    const platform::Font& font() const { return font_; }

    CFontMetrics(std::string_view family, const CharacterSet& set, uint16_t effects);

private:
    const std::string family_;
    const uint16_t style_;
    const CharacterSet& set_;
    platform::Font font_;
    bool has_kerning_;
    float ascent_, descent_, leading_;       // for size 1, as the widths
    mutable std::array<float, 256> widths_;  // negative: not measured yet
};
