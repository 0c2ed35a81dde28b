#include <algorithm>
#include <cstdlib>
#include <vector>

#include "engine/engraving/signs/signs.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/score/entries/note_alterations.h"
#include "engine/score/pitch/key.h"
#include "engine/store/options/option_variables.h"

namespace {

// The characters of an amount, the odd single sign before the double ones.
std::vector<uint16_t> characters(int amount, bool parentheses, bool of_key) {
    struct Signs {
        MusicSymbol natural, flat, sharp, doubleFlat, doubleSharp;
    };
    constexpr Signs kOfNotes{kSymbolNatural, kSymbolFlat, kSymbolSharp, kSymbolDoubleFlat,
                             kSymbolDoubleSharp};
    constexpr Signs kInParentheses{kSymbolNaturalInParentheses, kSymbolFlatInParentheses,
                                   kSymbolSharpInParentheses, kSymbolDoubleFlatInParentheses,
                                   kSymbolDoubleSharpInParentheses};
    constexpr Signs kOfKeys{kSymbolKeyNatural, kSymbolKeyFlat, kSymbolKeySharp, kSymbolKeyDoubleFlat,
                            kSymbolKeyDoubleSharp};
    const Signs& signs = of_key ? kOfKeys : parentheses ? kInParentheses : kOfNotes;
    if (!amount) return {MusicSymbols[signs.natural]};
    std::vector<uint16_t> all;
    if (amount % 2) all.push_back(MusicSymbols[amount < 0 ? signs.flat : signs.sharp]);
    all.insert(all.end(), size_t(std::abs(amount) / 2),
               MusicSymbols[amount < 0 ? signs.doubleFlat : signs.doubleSharp]);
    return all;
}

}  // namespace

OVPU DrawAccidental(AccidentalSign& sign, OVPU x, OVPU y, const EKeySig& key, SignMode mode) {
    const SAVEFONT font;
    EGraphicsContext& context = GetGraphicsContext();
    std::vector<uint16_t> text;
    ORVENAFONT own_font;
    char own[32] = {};
    if (key.GetAccidentalSymbol(sign.amount, own_font, own, sizeof own)) {
        context.font.SetFont(own_font);
        for (const char* c = own; *c; ++c) text.push_back(uint8_t(*c));
    } else {
        text = characters(sign.amount, sign.parentheses, sign.ofKeySignature);
    }
    sign.ordinaryCharacter = text.empty() ? uint16_t(0) : text[0];
    if (sign.alteration && sign.alteration->character) text = {sign.alteration->character};
    if (sign.alteration && sign.alteration->flags & kAccidentalHasFont)
        context.font.SetFont(sign.alteration->font());
    sign.character = text.empty() ? uint16_t(0) : text[0];

    OVPU width;
    for (const uint16_t character : text) width += context.EGC_CharWidthOVPU(character);
    const OVPU before = sign.ofKeySignature ? OVPU() : sign.parentheses ? uBACCIADD : uACCIADD;
    const OVPU after = !sign.ofKeySignature && sign.parentheses ? uBACCIADD : OVPU();
    const OVPU start = sign.leftwards ? x - after - width : x + before;
    sign.left = start + sign.offset, sign.right = sign.left + width;
    OVPU at = sign.left;
    for (const uint16_t character : text) at = context.EGC_CharOVPU(character, at, y, mode == kMeasureSign);
    return sign.leftwards ? start - before : start + width + after;
}
