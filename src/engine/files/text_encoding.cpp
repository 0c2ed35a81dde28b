#include "engine/files/text_encoding.h"

#include <cstring>

#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/records/text_kinds.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/store/caret_commands.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/caret_text.h"
#include "engine/text/style_list.h"
#include "engine/text/syllables.h"

namespace {

// Its version for Windows has four glyphs at other codes.
constexpr std::string_view kMusicFontOfTwoSystems = "Marbeth";

const CharacterSet& letters_of_windows() {
    const CharacterSet& set = CharacterSet::of(kWindowsCharacterSets);
    if (set.to_unicode(uint16_t(0x80)) != u'€') throw CharEncodeException();
    return set;
}

std::string CharEncodeOrvena(std::string_view text) {
    constexpr uint8_t kFirstOnWindows = 0xFC, kFirstOnMac = 17;
    std::string result(text);
    for (char& code : result)
        if (uint8_t(code) >= kFirstOnWindows) code = char(uint8_t(code) - kFirstOnWindows + kFirstOnMac);
    return result;
}

std::optional<std::string> CharEncodeMac(std::string_view text) {
    return CharacterSet::of(kMacCharacterSets).from_unicode(letters_of_windows().to_unicode(text));
}

EncodedText counted_as(int16_t kind) {
    constexpr EncodedText kByKind[] = {kEncodedVerses,     kEncodedChoruses,        kEncodedSections,
                                       kEncodedTextBlocks, kEncodedSmartShapeTexts, kEncodedExpressions,
                                       kEncodedFileInfo};
    return kByKind[kind - kVerseText];
}

std::string command_for_font(int16_t font) {
    TEXTSTYLE_LISTELEM element;
    element.style.font.id = font;
    return GetCaret(kCaretFont, element, false);
}

}  // namespace

bool HoldsRomanLetters(int16_t font) {
    EFONTINFO info;
    if (font <= kMusicFontID || !GetOrvenaFontInfo(font, info)) return false;
    const uint16_t set = info.character_set;
    if (set != kMacCharacterSets && set != kWindowsCharacterSets && set != (kWindowsCharacterSets | 1))
        return false;
    const std::string name = GetOrvenaFontName(font);
    return name != kMusicFontOfTwoSystems &&
           EFONTINFO::GetOSFontInfo(name).character_set == kMacCharacterSets;
}

int16_t FontWithRomanLetters(int16_t font, TEXT_ENCODING letters) {
    const uint16_t set = letters == kMacEncoding ? kMacCharacterSets : kWindowsCharacterSets;
    if (&CharacterSetOf(font) == &CharacterSet::of(set)) return font;
    const int16_t twin = AddOrvenaFont(GetOrvenaFontName(font), 1, {.character_set = set});
    return twin < 0 ? font : twin;
}

EncodedRun CharEncode(int16_t font, std::string_view text, TEXT_ENCODING source) {
    if (font == kNoFont) {
        if (source != kWindowsEncoding) return {std::string(text)};
        std::string name;
        for (const char& byte : text) name += CharEncodeMac({&byte, 1}).value_or("?");
        return {name};
    }
    if (EFONTINFO info; GetOrvenaFontInfo(font, info) && GetOrvenaFontName(font) == kMusicFontOfTwoSystems) {
        const bool of_windows = source == kUnknownEncoding ? (info.character_set & kWindowsCharacterSets) != 0
                                                           : source == kWindowsEncoding;
        return {of_windows ? CharEncodeOrvena(text) : std::string(text)};
    }
    if (!HoldsRomanLetters(font)) return {std::string(text)};
    const std::optional<std::string> converted = CharEncodeMac(text);
    return converted ? EncodedRun{*converted, kMacEncoding} : EncodedRun{std::string(text), kWindowsEncoding};
}

void EncodeTextChunk(int16_t kind, uint16_t number, ENCODETEXT_DATA& data) {
    const std::string_view text = get_text(kind, number);
    if (text.empty()) return;
    TEXTSTYLE style{.font = GetDefaultSyllFont(kind)};
    if (kind == kFileInfoText) style.font.id = DefaultFont_Serif();
    const TEXT_ENCODING source = style.font.id == kNoFont ? kWindowsEncoding : data.encoding;

    std::string result;
    bool changes = false;
    int16_t said = style.font.id, written = said;  // the font at this place of the text, and of the result
    for (CaretTextReader piece(text, style); piece.next();) {
        if (!piece.is_plain()) {
            result += piece.source;
            if (piece.style.font.id != said || BinaryTagToAsciiTag(DecodeCaret(piece.source)) == kCaretFont)
                written = said = piece.style.font.id;
            continue;
        }
        const EncodedRun run = CharEncode(said, piece.characters, source);
        // Such letters show wrongly in a font of the Mac, though no byte changes.
        changes |= run.bytes != piece.characters ||
                   (run.letters == kWindowsEncoding && &CharacterSetOf(said) != &letters_of_windows());
        if (!data.apply) continue;
        const int16_t font = run.letters == kUnknownEncoding ? said : FontWithRomanLetters(said, run.letters);
        if (font != written) result += command_for_font(written = font);
        result += run.bytes;
    }
    data.count(counted_as(kind), changes);
    if (data.apply) put_text(kind, number, result);
}

bool EncodeName(char* field, size_t size, EncodedText kind, TEXT_ENCODING source, ENCODETEXT_DATA& data) {
    const std::string_view name(field, strnlen(field, size));
    const std::string converted = CharEncode(kNoFont, name, source).bytes;
    const bool changes = converted != name;
    data.count(kind, changes);
    if (data.apply) converted.copy(field, name.size());
    return changes && data.apply;
}

bool EncodeText(STAFFSTYLE& style, TEXT_ENCODING source, ENCODETEXT_DATA& data) {
    return EncodeName(style.styleName, sizeof style.styleName, kEncodedStaffStyles, source, data);
}
