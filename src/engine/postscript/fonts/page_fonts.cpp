#include "engine/postscript/fonts/page_fonts.h"

#include <algorithm>
#include <cctype>

#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/font_metrics.h"
#include "engine/postscript/fonts/glyph_names.h"
#include "engine/postscript/fonts/name_table.h"
#include "engine/postscript/fonts/standard_fonts.h"
#include "engine/postscript/fonts/truetype.h"
#include "engine/postscript/fonts/type1.h"
#include "engine/postscript/ps_text.h"
#include "engine/records/fonts.h"

namespace {

// A font without a name of its own, or one with signs that no name can have.
std::string own_name(const platform::Font& font) {
    std::string name = font.postscript_name();
    std::erase_if(name, [](char c) { return !std::isalnum(uint8_t(c)) && c != '-'; });
    return name.empty() ? "Font" : name;
}

std::string name_for_printer(const CFontMetrics& metrics) {
    std::string_view name = KCAdobe35::NameOf(metrics.family(), metrics.style());
    if (name.empty() && metrics.font().replaced()) {
        const std::string& shown = metrics.font().family();
        name = KCAdobe35::NameOf(shown == platform::kMonospaceFamily ? "Courier"
                                 : shown == platform::kSansFamily    ? "Helvetica"
                                                                     : "Times",
                                 metrics.style());
    }
    return name.empty() ? own_name(metrics.font()) : std::string(name);
}

platform::Path upright(const platform::Path& path) { return platform::Path().add(path, {1, 0, 0, -1, 0, 0}); }

}  // namespace

PSFont::PSFont(const CFontMetrics& metrics, std::string base, std::string name, bool embedded)
    : metrics_(metrics), base_(std::move(base)), name_(std::move(name)), embedded_(embedded) {}
PSFont::~PSFont() = default;

bool PSFont::needs_symbol(uint8_t code) const {
    return !embedded_ && &metrics_.character_set() == &CharacterSet::of(kMacCharacterSets) &&
           CodeInSymbol(code) && KCAdobe35::IsElement(base_);
}

void PSFont::write(PSText& text, const Codes& codes) const {
    if (embedded_) {
        text.raw(program(codes));
        return;
    }
    text.line("%%IncludeFont:", base_);
    if (metrics_.names_glyphs() || base_ == "Symbol") return;  // its own codes serve
    text.begin("/" + name_, "/" + base_, "[");
    for (int code = 0; code < 256; ++code)
        if (codes[code])
            text.begin(code, "/" + GlyphNameOf(metrics_.character_set().to_unicode(uint16_t(code))));
    text.line("] getfont");
}

std::string PSFont::program(const Codes& codes) const {
    const platform::Font& face = metrics_.font();
    if (!truetype_) truetype_ = std::make_unique<CTTtoT1>([&](const char* tag) { return face.table(tag); });
    const CTTtoT1& file = *truetype_;
    // A style that the file lacks is made of its plain one by the machine.
    const bool has_style = (file.is_bold() || !(metrics_.style() & kFontBold)) &&
                           (file.is_italic() || !(metrics_.style() & kFontItalic));
    const bool converts = file.ReadCurrentFont() && has_style;
    const platform::Font full_size = face.with_size(file.units_per_em());

    const std::vector<std::byte> names = face.table("name");
    Type1Font font{.name = name_,
                   .version = GetNameRecord(names, kFontVersion),
                   .copyright = GetNameRecord(names, kFontCopyright),
                   .units_per_em = file.units_per_em(),
                   .missing = upright(full_size.outline(0)),
                   .missing_advance = full_size.advance(0)};
    for (int code = 0; code < 256; ++code) {
        if (!codes[code]) continue;
        const char16_t character = metrics_.character_set().to_unicode(uint16_t(code));
        Type1Font::Character c{.code = uint8_t(code)};
        if (const uint16_t glyph = converts ? file.glyph(character) : 0) {
            c.name = file.GlyphIndexToGlyphName(glyph);
            c.advance = file.advance(glyph);
            c.outline = file.outline(glyph);
        } else {
            const uint32_t number = full_size.glyph(character);
            c.advance = full_size.advance(number);
            c.outline = upright(full_size.outline(number));
        }
        if (c.name.empty()) c.name = GlyphNameByCode(character);
        font.characters.push_back(std::move(c));
    }
    return WriteType1Font(font);
}

PSFont& PSFonts::of(const CFontMetrics& metrics) {
    const auto known = std::ranges::find(metrics_, &metrics);
    if (known != metrics_.end()) return *fonts_[size_t(known - metrics_.begin())];
    const std::string base = embed_ ? own_name(metrics.font()) : name_for_printer(metrics);
    std::string name = base;
    for (int number = 2; std::ranges::any_of(fonts_, [&](const auto& f) { return f->name() == name; });
         ++number)
        name = base + "-" + std::to_string(number);
    metrics_.push_back(&metrics);
    return *fonts_.emplace_back(std::make_unique<PSFont>(metrics, base, name, embed_));
}
