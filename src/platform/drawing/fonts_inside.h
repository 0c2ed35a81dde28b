#pragma once

// For the platform room alone: what a face has read from its font so far.

#include <QFont>
#include <QGlyphRun>
#include <QPainterPath>
#include <QRawFont>
#include <string>
#include <unordered_map>

#include "platform/drawing/fonts.h"

namespace platform {

// One family in one style, at one unit to the dot: every length is exact and only multiplied by a size.
struct Font::Face {
    struct Glyph {
        QPainterPath outline;
        double advance;
        QRectF box;
    };
    // A line of text as one outline, shaped, with the glyphs that other families lend.
    struct Line {
        QPainterPath outline;
        double width;
    };
    // The same as glyphs, whose places count from the top of the line.
    struct Shaped {
        QList<QGlyphRun> runs;
        double width = 0, baseline = 0;
    };

    Face(const std::string& family, unsigned style, bool replaced);

    uint32_t number(char32_t character) const;
    const Glyph& glyph(uint32_t number) const;
    const Line& line(std::u16string_view text) const;
    Shaped shape(std::u16string_view text) const;
    double kerning(char32_t first, char32_t second) const;

    std::string family;
    bool replaced;
    QFont font;
    QRawFont raw;
    double em;       // dots
    bool thickened;  // bold, of a family that has no bold face

private:
    mutable std::unordered_map<uint32_t, Glyph> glyphs_;
    mutable std::unordered_map<char32_t, uint32_t> numbers_;
    mutable std::unordered_map<uint64_t, double> kernings_;
    mutable std::unordered_map<std::u16string, Line> lines_;
};

}  // namespace platform
