#include "engine/text/font_descriptions.h"

#include "engine/graphics/fonts/document_fonts.h"
#include "engine/text/style_mask.h"
#include "engine/utility/texts/texts.h"
#include "texts/10008-font-sizes.h"
#include "texts/304-messages.h"

namespace {

constexpr std::string_view kTokens[kEffectTokens] = {"plain", "bold",      "italic",   "underline", "",
                                                     "",      "strikeout", "absolute", "hidden"};
constexpr int kEffectNames = 10208;

void add_word(std::string& text, std::string_view word) {
    if (!text.empty() && !word.empty()) text += ' ';
    text += word;
}

std::string effect_names(uint16_t effects) {
    std::string names;
    for (int token = kFirstEffectToken; token <= kEffectTokens; ++token)
        if ((effects & ~kFontAbsolute) >> (token - kFirstEffectToken) & 1) add_word(names, GetEFXName(token));
    return names;
}

}  // namespace

std::string_view GetEFXToken(int token) {
    return token >= kPlainToken && token <= kEffectTokens ? kTokens[token - 1] : std::string_view();
}

std::string GetEFXName(int token) {
    const std::string_view name = platform::text(kEffectNames, token);
    return std::string(name.empty() ? GetEFXToken(token) : name);
}

std::string BuildFontEfxString(uint16_t effects) {
    const std::string names = effect_names(effects);
    return names.empty() ? GetEFXName(kPlainToken) : names;
}

std::string BuildFontSizeString(int16_t size, uint16_t effects) {
    std::string text = std::to_string(size);
    if (effects & kFontAbsolute) add_word(text, HardGetString(kFixedSizeMark));
    return text;
}

std::string GetOrvenaFontDescription(const ORVENAFONT& font, bool with_size, bool with_effects) {
    std::string text = GetOrvenaFontName(font.id);
    if (with_size) add_word(text, BuildFontSizeString(font.size, font.effects));
    if (with_effects) add_word(text, BuildFontEfxString(font.effects));
    return text;
}

std::string GetOrvenaFontDescription(const ORVENAFONT& font, const TEXT_STYLE_MASK& same) {
    const uint16_t agreeing = font.effects & same.GetEFXBits();
    std::string text = same[kStyleFont] ? GetOrvenaFontName(font.id) : HardGetString(kMixedFonts);
    if (same[kStyleSize]) {
        add_word(text, BuildFontSizeString(font.size, agreeing));
    } else {
        add_word(text, HardGetString(kMixedSizes));
        if (agreeing & kFontAbsolute) add_word(text, HardGetString(kFixedSizeMark));
    }
    if (same.GetEFXBits() == TEXT_STYLE_MASK(true).GetEFXBits()) {
        add_word(text, BuildFontEfxString(agreeing));
    } else {
        add_word(text, effect_names(agreeing));
        add_word(text, HardGetString(kMixedEffects));
    }
    return text;
}
