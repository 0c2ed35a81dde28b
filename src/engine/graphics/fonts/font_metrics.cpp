#include "engine/graphics/fonts/font_metrics.h"

#include <memory>
#include <string>
#include <unordered_map>

#include "engine/graphics/fonts/character_set.h"
#include "engine/records/fonts.h"
#include "platform/drawing/canvas.h"

namespace {

constexpr double kMeasuredSize = 64;
constexpr uint16_t kStyles = kFontBold | kFontItalic;

platform::Font font_for(std::string_view family, const CharacterSet& set, uint16_t effects) {
    if (set.names_glyphs() && !platform::has_font_family(family)) family = platform::kMusicFamily;
    const unsigned style =
        (effects & kFontBold ? platform::kBold : 0) | (effects & kFontItalic ? platform::kItalic : 0);
    return {family, kMeasuredSize, style};
}

bool is_single(uint16_t code) { return code < 0x100 || code >= 0xFF00; }

}  // namespace

const CFontMetrics& CFontMetrics::of(std::string_view family, const CharacterSet& set, uint16_t effects) {
    struct Key {
        const CharacterSet* set;
        uint16_t styles;
        std::string family;
        bool operator==(const Key&) const = default;
    };
    struct Hash {
        size_t operator()(const Key& key) const {
            return std::hash<std::string>()(key.family) ^ std::hash<const void*>()(key.set) ^ key.styles;
        }
    };
    static std::unordered_map<Key, std::unique_ptr<const CFontMetrics>, Hash> all;
    std::unique_ptr<const CFontMetrics>& metrics =
        all[{&set, uint16_t(effects & kStyles), std::string(family)}];
    if (!metrics) metrics = std::make_unique<CFontMetrics>(family, set, effects);
    return *metrics;
}

CFontMetrics::CFontMetrics(std::string_view family, const CharacterSet& set, uint16_t effects)
    : family_(family),
      style_(effects & kStyles),
      set_(set),
      font_(font_for(family, set, effects)),
      has_kerning_(!set.names_glyphs() && !(font_.table("kern").empty() && font_.table("GPOS").empty())),
      ascent_(float(font_.ascent() / kMeasuredSize)),
      descent_(float(font_.descent() / kMeasuredSize)),
      leading_(float(font_.leading() / kMeasuredSize)) {
    // Some fonts claim a leading that would tear lines apart.
    if (leading_ >= (ascent_ + descent_) / 2) leading_ = (ascent_ + descent_) * 0.2f;
    widths_.fill(-1);
}

bool CFontMetrics::names_glyphs() const { return set_.names_glyphs(); }

uint32_t CFontMetrics::GetGlyphIndex(uint16_t code) const { return font_.glyph(set_.to_unicode(code)); }

float CFontMetrics::GetCharWidth(uint16_t code, float size) const {
    const auto measure = [&] {
        const char16_t character = set_.to_unicode(code);
        const uint32_t glyph = font_.glyph(character);
        const double width =
            glyph || set_.names_glyphs() ? font_.advance(glyph) : font_.width({&character, 1});
        return float(width / kMeasuredSize);
    };
    if (!is_single(code)) return measure() * size;
    float& width = widths_[code & 0xFF];
    if (width < 0) width = measure();
    return width * size;
}

float CFontMetrics::GetKerning(uint16_t first, uint16_t second, float size) const {
    if (!has_kerning_ || !is_single(first) || !is_single(second)) return 0;
    return float(font_.kerning(set_.to_unicode(first), set_.to_unicode(second)) / kMeasuredSize) * size;
}

void CFontMetrics::draw(platform::Canvas& canvas, uint16_t code, platform::Point origin, float size,
                        platform::Color color) const {
    const char16_t character = set_.to_unicode(code);
    const uint32_t glyph = font_.glyph(character);
    if (glyph || set_.names_glyphs())
        canvas.glyph(font_.with_size(size), glyph, origin, color);
    else
        canvas.text(font_.with_size(size), {&character, 1}, origin, color);
}
