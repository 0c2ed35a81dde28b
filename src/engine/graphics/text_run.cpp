#include "engine/graphics/text_run.h"

#include "engine/graphics/font_metrics.h"
#include "engine/graphics/gstate.h"
#include "platform/canvas.h"

static bool is_pair(std::u16string_view text) {
    return text.size() > 1 && (text[0] & 0xFC00) == 0xD800 && (text[1] & 0xFC00) == 0xDC00;
}

TextRun::TextRun(const ACTIVEFONT& font, std::u16string_view text, EGC_TEXT_ENCODING encoding,
                 TextSpacing spacing)
    : metrics_(font.RealizeFont()), size_(font.dots()), encoding_(encoding) {
    text = text.substr(0, text.find(u'\0'));
    const GState& s = GState::CurGState;
    const double between = s.EFLOATtoHFLOAT_X(spacing.character), word = s.EFLOATtoHFLOAT_X(spacing.word);
    const size_t first_word = text.find_first_not_of(u' '), last_word = text.find_last_not_of(u' ');
    const bool unicode = encoding == kTextUnicode;
    const platform::Font real = metrics_.font().with_size(size_);

    characters_.reserve(text.size());
    for (size_t i = 0; i < text.size();) {
        const std::u16string_view piece = text.substr(i, unicode && is_pair(text.substr(i)) ? 2 : 1);
        if (i > 0) {
            const char16_t before = text[i - 1];
            width_ += between;
            width_ += unicode ? real.kerning(before, piece[0]) : metrics_.GetKerning(before, piece[0], size_);
        }
        if (piece[0] == u' ' && i > first_word && i < last_word) width_ += word;
        const double advance = unicode ? real.width(piece) : metrics_.GetCharWidth(piece[0], size_);
        characters_.push_back({piece, width_, advance});
        width_ += advance;
        i += piece.size();
    }
}

void TextRun::draw(platform::Canvas& canvas, platform::Point origin, platform::Color color) const {
    for (const Character& c : characters_) {
        const platform::Point at{origin.x + c.x, origin.y};
        if (encoding_ == kTextUnicode) {
            canvas.text(metrics_.font().with_size(size_), c.text, at, color);
        } else {
            metrics_.draw(canvas, c.text[0], at, size_, color);
        }
    }
}
