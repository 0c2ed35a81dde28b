#include "engine/graphics/fonts/text_run.h"

#include <algorithm>
#include <iterator>

#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/font_metrics.h"
#include "engine/graphics/fonts/text_order.h"
#include "engine/store/options/option_variables.h"
#include "platform/drawing/canvas.h"

static bool is_pair(std::u16string_view text) {
    return text.size() > 1 && (text[0] & 0xFC00) == 0xD800 && (text[1] & 0xFC00) == 0xDC00;
}

TextRun::TextRun(const ACTIVEFONT& font, std::u16string_view text, EGC_TEXT_ENCODING encoding,
                 TextSpacing spacing)
    : font_(font), encoding_(encoding) {
    text = text.substr(0, text.find(u'\0'));
    const CFontMetrics& metrics = font.RealizeFont();
    const auto to_unicode = [&](char16_t code) {
        return encoding == kTextUnicode ? code : metrics.character_set().to_unicode(code);
    };
    std::u16string ordered;
    if (std::ranges::any_of(text, RunsToTheLeft, to_unicode)) {
        std::ranges::transform(text, std::back_inserter(ordered), to_unicode);
        text = ordered = OrderOnPaper(ordered);
        encoding_ = kTextUnicode;
    }
    const float size = font.dots();
    const GState& s = GState::CurGState;
    const double between = s.EFLOATtoHFLOAT_X(spacing.character), word = s.EFLOATtoHFLOAT_X(spacing.word);
    const size_t first_word = text.find_first_not_of(u' '), last_word = text.find_last_not_of(u' ');
    const bool unicode = encoding_ == kTextUnicode;
    const platform::Font real = metrics.font().with_size(size);

    characters_.reserve(text.size());
    for (size_t i = 0; i < text.size();) {
        const std::u16string_view piece = text.substr(i, unicode && is_pair(text.substr(i)) ? 2 : 1);
        if (i > 0) {
            const char16_t before = text[i - 1];
            width_ += between;
            width_ += unicode ? real.kerning(before, piece[0]) : metrics.GetKerning(before, piece[0], size);
        }
        if (piece[0] == u' ' && (spacing.at_ends || (i > first_word && i < last_word))) width_ += word;
        const double advance = unicode ? real.width(piece) : metrics.GetCharWidth(piece[0], size);
        characters_.push_back(
            {{piece[0], piece.size() > 1 ? piece[1] : u'\0'}, float(width_), float(advance)});
        width_ += advance;
        i += piece.size();
    }
}

static GlyphRun run(const ACTIVEFONT& font, EGC_TEXT_ENCODING encoding,
                    std::span<const GlyphRun::Character> characters) {
    return {&font.RealizeFont(), font.dots(), encoding,
            uint16_t(font.requested().effects & (kFontUnderline | kFontStrikeout)), characters};
}

GlyphRun TextRun::glyphs() const { return run(font_, encoding_, characters_); }

GlyphRun run_of_character(const ACTIVEFONT& font, uint16_t code, GlyphRun::Character& place) {
    place = {{char16_t(code), 0}, 0, font.RealizeFont().GetCharWidth(code, font.dots())};
    return run(font, kTextOfFont, {&place, 1});
}

std::vector<TextLine> GlyphRun::drawn_lines() const {
    constexpr double kThroughLetters = 0.25;  // of the size
    std::vector<TextLine> result;
    const double unit = size / std::max<int>(OrvenaFonts[kFontVerses].size, 1), width = psULWIDTH * unit;
    if (lines & kFontUnderline) result.push_back({psULDEPTH * unit, width});
    if (lines & kFontStrikeout) result.push_back({kThroughLetters * size, width});
    return result;
}

platform::Path GlyphRun::outline(const Character& c) const {
    const platform::Font real = font->font().with_size(size);
    const bool unicode = encoding == kTextUnicode;
    const char16_t letter = unicode ? c.codes[0] : font->character_set().to_unicode(c.codes[0]);
    const uint32_t glyph = real.glyph(unicode ? c.unicode() : letter);
    if (glyph || font->names_glyphs()) return real.outline(glyph);
    return real.outline(unicode ? c.text() : std::u16string_view(&letter, 1));
}

void GlyphRun::draw(platform::Canvas& canvas, platform::Point origin, platform::Color color) const {
    const platform::Font real = font->font().with_size(size);
    for (const Character& c : characters) {
        const platform::Point at{origin.x + c.x * stretch, origin.y};
        if (encoding != kTextUnicode) {
            font->draw(canvas, c.codes[0], at, size, color);
        } else if (const uint32_t glyph = real.glyph(c.unicode())) {
            canvas.glyph(real, glyph, at, color);
        } else {
            canvas.text(real, c.text(), at, color);
        }
    }
}
