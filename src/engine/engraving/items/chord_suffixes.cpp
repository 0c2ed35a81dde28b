#include "engine/engraving/items/chord_suffixes.h"

#include <algorithm>

#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/records/music_symbols.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr OVPU kBehindSign = 4;

std::vector<CHSUFFIX> load_all(uint16_t number, bool (CHSUFFIX::*load)(uint16_t, int16_t, int16_t*)) {
    std::vector<CHSUFFIX> all;
    for (CHSUFFIX character; (character.*load)(number, int16_t(all.size()), nullptr);)
        all.push_back(character);
    return all;
}

// What stands behind its flat or sharp.
std::u16string character_text(const CHSUFFIX& character) {
    std::u16string text;
    if (character.suffixFlags & kSuffixPlus) text += u'+';
    if (character.suffixFlags & kSuffixMinus) text += u'-';
    if (!(character.suffixFlags & kSuffixIsNumber)) return text + char16_t(character.character);
    const std::string digits = std::to_string(character.character);
    return text.append(digits.begin(), digits.end());
}

// Answers the x behind it.
OVPU DrawChordSuffixChar(const CHSUFFIX& character, OVPU x, OVPU y, uint16_t effects, bool measure) {
    EGraphicsContext& context = GetGraphicsContext();
    const auto use = [](ORVENAFONT font, uint16_t more) { setfont(font.id, font.size, font.effects | more); };
    const auto sign = [&](MusicSymbol symbol, OVPU lift) {
        use(OrvenaFonts[kFontChordAlterations], effects);
        x = context.EGC_CharOVPU(MusicSymbols[symbol], x, y + lift, measure) + kBehindSign;
    };
    if (character.suffixFlags & kSuffixFlat) sign(kSymbolChordFlat, CFLATLIFT);
    if (character.suffixFlags & kSuffixSharp) sign(kSymbolChordSharp, CSHARPLIFT);
    use(character.GetOrvenaFont(), effects);
    return OVPU(context.EGC_StringWide(character_text(character), x, y, measure));
}

}  // namespace

std::vector<CHSUFFIX> LoadChordSuffixList(uint16_t number) {
    return load_all(number, &CHSUFFIX::LoadChordSuffix);
}
std::vector<CHSUFFIX> LoadFretSuffixList(uint16_t number) {
    return load_all(number, &CHSUFFIX::LoadFretSuffix);
}

SuffixExtent DrawChordSuffix(std::span<const CHSUFFIX> suffix, OVPU x, OVPU y, ChordPen pen) {
    // One character of a fixed size fixes all, and the distances between them.
    const bool absolute = std::ranges::any_of(
        suffix, [](const CHSUFFIX& c) { return c.character && (c.effects & kFontAbsolute); });
    const GState& state = GState::CurGState;
    const double scale = absolute && state.font_scaling != 0 ? state.view_scaling / state.font_scaling : 1;
    const uint16_t effects = uint16_t((absolute ? kFontAbsolute : 0) | (pen.italic ? kFontItalic : 0));

    const SAVEFONT font;
    SuffixExtent extent{x, y};
    for (const CHSUFFIX& character : suffix) {
        if (!character.character) continue;
        const OVPU left = x + OVPU(character.horz * scale), baseline = y + OVPU(character.vert * scale);
        extent.right =
            std::max(extent.right, DrawChordSuffixChar(character, left, baseline, effects, pen.measure));
        extent.lowest = std::min(extent.lowest, baseline);
    }
    return extent;
}

std::string ChordSuffixToString(uint16_t number) {
    std::string text;
    for (const CHSUFFIX& character : LoadChordSuffixList(number)) {
        if (!character.character) continue;
        if (character.suffixFlags & kSuffixFlat) text += char(MusicSymbols[kSymbolChordFlat]);
        if (character.suffixFlags & kSuffixSharp) text += char(MusicSymbols[kSymbolChordSharp]);
        for (const char16_t code : character_text(character)) text += char(code);
    }
    return text;
}
