#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <vector>

#include "engine/postscript/fonts/charmap.h"
#include "platform/drawing/path.h"

// Reads the characters of a TrueType font, to be written as a Type 1 font. Lengths are in the font's own
// units, y upwards. Whatever the tables hold, all is read within them.
class CTTtoT1 {
public:
    // The bytes of one of the font's tables; empty when it has none.
    using Tables = std::function<std::vector<std::byte>(const char* tag)>;

    explicit CTTtoT1(const Tables& tables);
    // Whether it has what is needed; else the font is of another kind, or damaged.
    bool ReadCurrentFont() const { return readable_; }

    int units_per_em() const { return units_per_em_; }
    bool is_bold() const { return style_ & 1; }
    bool is_italic() const { return style_ & 2; }

    // 0 for a character that the font lacks.
    uint16_t glyph(char16_t character) const;
    int advance(uint16_t glyph) const;
    platform::Path outline(uint16_t glyph) const;
    // Empty when the font doesn't name it, or another one the same.
    std::string GlyphIndexToGlyphName(uint16_t glyph) const;

private:
    struct Budget {  // damaged glyphs can be made of themselves
        int depth, components;
    };
    void add_glyph(platform::Path& path, uint16_t glyph, Budget& budget) const;
    void add_simple(platform::Path& path, CMemoryStream& stream, int contours) const;
    void add_composite(platform::Path& path, CMemoryStream& stream, Budget& budget) const;
    std::span<const std::byte> data(uint16_t glyph) const;
    void read_names(const std::vector<std::byte>& post);

    bool readable_ = false;
    int units_per_em_ = 1000;
    uint16_t style_ = 0, glyphs_ = 0, long_metrics_ = 0;
    bool long_offsets_ = false;
    CSfntCharmapTable characters_;
    std::vector<std::byte> locations_, outlines_, metrics_;
    std::vector<std::string> names_;  // by glyph
};
