#include "engine/graphics/fonts/character_set.h"

#include <unicode/ucnv.h>

#include <algorithm>
#include <map>
#include <memory>

namespace {

constexpr uint16_t kBank = 0xF000, kNumber = 0x0FFF;
constexpr char16_t kGlyphs = 0xF000, kReplacement = 0xFFFD;
constexpr const char* kRoman = "macintosh";

struct Converter {
    uint16_t set;
    const char* name;
};

// Mac Roman also serves the sets for which the machine has no converter.
constexpr Converter kConverters[] = {
    {kMacCharacterSets | 1, "windows-932"},             // Japanese
    {kMacCharacterSets | 2, "windows-950"},             // Chinese, traditional
    {kMacCharacterSets | 3, "windows-949"},             // Korean
    {kMacCharacterSets | 6, "x-mac-greek"},             //
    {kMacCharacterSets | 7, "x-mac-cyrillic"},          //
    {kMacCharacterSets | 21, "windows-874"},            // Thai
    {kMacCharacterSets | 25, "windows-936"},            // Chinese, simplified
    {kMacCharacterSets | 29, "x-mac-centraleurroman"},  //
    {kWindowsCharacterSets, "windows-1252"},            // Western Europe
    {kWindowsCharacterSets | 1, "windows-1252"},        // whatever the machine had
    {kWindowsCharacterSets | 128, "windows-932"},       //
    {kWindowsCharacterSets | 129, "windows-949"},       //
    {kWindowsCharacterSets | 134, "windows-936"},       //
    {kWindowsCharacterSets | 136, "windows-950"},       //
    {kWindowsCharacterSets | 161, "windows-1253"},      // Greek
    {kWindowsCharacterSets | 162, "windows-1254"},      // Turkish
    {kWindowsCharacterSets | 163, "windows-1258"},      // Vietnamese
    {kWindowsCharacterSets | 177, "windows-1255"},      // Hebrew
    {kWindowsCharacterSets | 178, "windows-1256"},      // Arabic
    {kWindowsCharacterSets | 186, "windows-1257"},      // Baltic
    {kWindowsCharacterSets | 204, "windows-1251"},      // Cyrillic
    {kWindowsCharacterSets | 222, "windows-874"},       // Thai
    {kWindowsCharacterSets | 238, "windows-1250"},      // Central Europe
};

// The font "Symbol" from code 0x20 and from 0xA0 on; U+FFFD where it has nothing.
constexpr char16_t kGreekLow[] =
    u" !∀#∃%&∋()∗+,−./0123456789:;<=>?≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_‾αβχδεφγηιϕκλμνοπθρστυϖωξψζ{|}∼";
constexpr char16_t kGreekHigh[] =
    u"€ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…⏐⎯↵ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓◊〈®©™∑⎛⎜⎝⎡⎢⎣⎧⎨⎩⎪\uFFFD〉∫⌠⎮⌡⎞⎟⎠⎤⎥⎦⎫⎬⎭";
static_assert(std::size(kGreekLow) == 0x7F - 0x20 + 1 && std::size(kGreekHigh) == 0xFF - 0xA0 + 1);

}  // namespace

const CharacterSet& CharacterSet::of(uint16_t set, std::string_view family) {
    static std::map<std::pair<Kind, std::string_view>, std::unique_ptr<CharacterSet>> sets;
    constexpr uint16_t kMacSymbol = kMacCharacterSets | 32, kWindowsSymbol = kWindowsCharacterSets | 2;

    Kind kind = Kind::letters;
    std::string_view converter = kRoman;
    if (set == kSymbolCharacterSet || set == kMacSymbol || set == kWindowsSymbol) {
        kind = family == "Symbol" ? Kind::greek : Kind::glyphs;
    } else {
        const auto* found = std::ranges::find(kConverters, set, &Converter::set);
        if (found != std::end(kConverters)) converter = found->name;
    }
    std::unique_ptr<CharacterSet>& result = sets[{kind, converter}];
    if (!result) result.reset(new CharacterSet(kind, converter.data()));
    return *result;
}

CharacterSet::CharacterSet(Kind kind, const char* converter) : kind_(kind), converter_(nullptr, ucnv_close) {
    UErrorCode error = U_ZERO_ERROR;
    converter_.reset(ucnv_open(converter, &error));
    if (U_FAILURE(error)) converter_.reset(ucnv_open(kRoman, &(error = U_ZERO_ERROR)));
    ucnv_setFromUCallBack(converter_.get(), UCNV_FROM_U_CALLBACK_STOP, nullptr, nullptr, nullptr, &error);
    two_bytes_ = ucnv_getMaxCharSize(converter_.get()) > 1;
    if (two_bytes_) ucnv_getStarters(converter_.get(), starters_.data(), &error);

    single_.fill(kReplacement);
    for (int code = 0; code < 256; ++code) {
        if (kind == Kind::glyphs) {
            single_[code] = char16_t(kGlyphs + code);
        } else if (kind == Kind::letters || code < 0x20) {
            const char byte = char(code);
            char16_t units[4];
            error = U_ZERO_ERROR;
            if (ucnv_toUChars(converter_.get(), units, 4, &byte, 1, &error) == 1) single_[code] = units[0];
        }
    }
    if (kind == Kind::greek) {
        std::copy(kGreekLow, std::end(kGreekLow) - 1, &single_[0x20]);
        std::copy(kGreekHigh, std::end(kGreekHigh) - 1, &single_[0xA0]);
    }
}

char16_t CharacterSet::to_unicode(uint16_t code) const {
    const uint8_t first = code & 0xFF, second = code >> 8;
    // A code whose upper byte is all ones is a single byte that a caller has widened with its sign.
    if (second == 0 || second == 0xFF || !two_bytes_) return single_[first];
    const char bytes[2] = {char(first), char(second)};
    char16_t units[4];
    UErrorCode error = U_ZERO_ERROR;
    return ucnv_toUChars(converter_.get(), units, 4, bytes, 2, &error) == 1 ? units[0] : kReplacement;
}

std::u16string CharacterSet::to_unicode(std::string_view text) const {
    std::u16string result(text.size(), 0);
    if (!two_bytes_) {
        std::ranges::transform(text, result.begin(), [this](char byte) { return single_[uint8_t(byte)]; });
        return result;
    }
    UErrorCode error = U_ZERO_ERROR;
    result.resize(ucnv_toUChars(converter_.get(), result.data(), int32_t(result.size()), text.data(),
                                int32_t(text.size()), &error));
    return result;
}

std::optional<std::string> CharacterSet::from_unicode(std::u16string_view text) const {
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        if (kind_ != Kind::letters) {
            const auto found = std::ranges::find(single_, text[i]);
            if (found != single_.end() && text[i] != kReplacement) {
                result += char(found - single_.begin());
                continue;
            }
            // Letters typed in such a font mean what stands at their codes.
        }
        const size_t units = (text[i] & 0xFC00) == 0xD800 && i + 1 < text.size() ? 2 : 1;
        char bytes[8];
        UErrorCode error = U_ZERO_ERROR;
        const int length =
            ucnv_fromUChars(converter_.get(), bytes, sizeof bytes, &text[i], int32_t(units), &error);
        if (U_FAILURE(error) || (kind_ != Kind::letters && single_[uint8_t(bytes[0])] == kReplacement))
            return {};
        result.append(bytes, length);
        i += units - 1;
    }
    return result;
}
