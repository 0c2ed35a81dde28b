#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "engine/graphics/contexts/context.h"
#include "platform/geometry.h"

namespace platform {
class Canvas;
class Path;
}  // namespace platform

// A line that an effect of the font draws along a text: how far above the baseline, and how wide.
struct TextLine {
    double above, width;
};

// Characters that have their places: what is painted of a text, and what a display list keeps of it.
// Lengths are in dots of the device, from the start of the text.
struct GlyphRun {
    struct Character {
        char16_t codes[2];  // one code, or the two halves of a Unicode character
        float x, advance;
        std::u16string_view text() const { return {codes, codes[1] ? size_t(2) : size_t(1)}; }
        char32_t unicode() const {
            return codes[1] ? 0x10000 + ((codes[0] & 0x3FFu) << 10 | (codes[1] & 0x3FFu)) : codes[0];
        }
    };

    const CFontMetrics* font;
    float size;
    EGC_TEXT_ENCODING encoding;
    uint16_t lines;  // kFontUnderline, kFontStrikeout
    std::span<const Character> characters;
    float stretch = 1;  // what x and advance are multiplied by; `size` is not

    float width() const {
        return characters.empty() ? 0 : (characters.back().x + characters.back().advance) * stretch;
    }
    std::vector<TextLine> drawn_lines() const;
    // Of one character, from its origin on the baseline; y downwards.
    platform::Path outline(const Character& character) const;
    void draw(platform::Canvas& canvas, platform::Point origin, platform::Color color) const;
};

// Gives the characters of a text their places. Drawing, measuring, fitting and hit testing all take them
// from here, so they can't differ.
class TextRun {
public:
    // Ends at the first zero.
    TextRun(const ACTIVEFONT& font, std::u16string_view text, EGC_TEXT_ENCODING encoding,
            TextSpacing spacing);

    const std::vector<GlyphRun::Character>& characters() const { return characters_; }
    double width() const { return width_; }
    GlyphRun glyphs() const;

private:
    const ACTIVEFONT& font_;
    EGC_TEXT_ENCODING encoding_;
    std::vector<GlyphRun::Character> characters_;
    double width_ = 0;
};

// One code in the character set of the font. `place` holds it and must outlive the run.
GlyphRun run_of_character(const ACTIVEFONT& font, uint16_t code, GlyphRun::Character& place);
