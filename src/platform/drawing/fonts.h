#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/drawing/path.h"
#include "platform/geometry.h"

namespace platform {

// The families that come with the program or with the packages it installs. A document whose fonts the
// machine lacks is shown in these.
inline constexpr const char* kMusicFamily = "Quillet Music";
inline constexpr const char* kSerifFamily = "Liberation Serif";
inline constexpr const char* kSansFamily = "Liberation Sans";
inline constexpr const char* kMonospaceFamily = "Liberation Mono";

// Codes of the music font are bytes; code n is the character kMusicPage + n.
inline constexpr char32_t kMusicPage = 0xF000;

// resource(kFontResources, kMusicFont) is the music font's file; beside it lies its annotation file.
inline constexpr std::string_view kFontResources = "fonts";
inline constexpr int32_t kMusicFont = 1, kMusicFontAnnotations = 2;

enum FontStyle : uint8_t { kPlain = 0, kBold = 1, kItalic = 2 };

// A family in one style and size. Measures are exact: not hinted, not rounded, and they grow evenly with
// the size. All lengths are in the unit of the size, so on a canvas whose unit is a point, a size of 12
// gives 12 points. Small and quick to copy: what was read from the font is kept for the whole run.
class Font {
public:
    // A family that the machine lacks is replaced by the text family above that its name speaks for.
    Font(std::string_view family, double size, unsigned style = kPlain);

    Font with_size(double size) const;

    double size() const { return size_; }
    const std::string& family() const;  // the one in use, after replacement
    bool replaced() const;              // whether the family asked for is missing
    std::string postscript_name() const;

    double ascent() const;
    double descent() const;  // positive
    double leading() const;

    // Glyphs go by their number in the font; 0 is the box for what it doesn't have.
    uint32_t glyph(char32_t character) const;
    double advance(uint32_t glyph) const;
    // What the font adds between these two characters; mostly negative, mostly 0.
    double kerning(char32_t first, char32_t second) const;
    // Around the origin on the baseline, y downwards.
    Rect box(uint32_t glyph) const;
    Path outline(uint32_t glyph) const;

    // The width of a text as Canvas::text draws it: with kerning, ligatures and characters that other
    // families lend.
    double width(std::u16string_view text) const;
    Path outline(std::u16string_view text) const;  // from the origin on the baseline

    // The bytes of one of the font file's tables ("head", "glyf", "CFF "); empty when it has none.
    std::vector<std::byte> table(const char* tag) const;

    struct Face;
    const Face& face() const { return *face_; }

private:
    Font(const Face* face, double size) : face_(face), size_(size) {}
    const Face* face_;
    double size_;
};

// What the program's windows write in.
const Font& window_font();

// All families of the machine, sorted.
const std::vector<std::string>& font_families();
bool has_font_family(std::string_view family);

}  // namespace platform
