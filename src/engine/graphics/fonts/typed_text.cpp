#include "engine/graphics/fonts/typed_text.h"

#include <unicode/normalizer2.h>
#include <unicode/uchar.h>

#include <algorithm>
#include <optional>

#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/fonts/missing_characters.h"
#include "engine/utility/texts/unicode.h"
#include "texts/10109-typing.h"

namespace {

// What a family can be added with, from the letters that are most at home in it.
constexpr uint16_t kMoreSets[] = {
    kMacCharacterSets,            // Roman
    kMacCharacterSets | 29,       // Central Europe
    kMacCharacterSets | 7,        // Cyrillic
    kMacCharacterSets | 6,        // Greek
    kWindowsCharacterSets,        // Icelandic, fractions
    kWindowsCharacterSets | 162,  // Turkish
    kWindowsCharacterSets | 186,  // Baltic
    kWindowsCharacterSets | 163,  // Vietnamese
    kWindowsCharacterSets | 177,  // Hebrew
    kWindowsCharacterSets | 178,  // Arabic
    kMacCharacterSets | 21,       // Thai
    kMacCharacterSets | 1,        // Japanese
    kMacCharacterSets | 25,       // Chinese, simplified
    kMacCharacterSets | 2,        // Chinese, traditional
    kMacCharacterSets | 3,        // Korean
};

// A font that a run can be in: one of the document's, or one to add.
struct Place {
    int16_t id;  // -1: to add
    uint16_t set;
    const CharacterSet* characters;
};

// The font itself and others of its family, in the order in which they are tried.
std::vector<Place> places_for(int16_t font, const std::string& family) {
    std::vector<Place> places{{font, 0, &CharacterSetOf(font)}};
    for (int16_t id = 0; !family.empty() && (id = MatchOrvenaFontName(family, int16_t(id + 1))) > 0;)
        if (id != font) places.push_back({id, 0, &CharacterSetOf(id)});
    return places;
}

// Few fonts have those of special widths.
UChar32 plain_blank(UChar32 character) {
    if (u_charType(character) != U_SPACE_SEPARATOR || character == U'\u3000') return character;
    return character == U'\u00A0' || character == U'\u2007' || character == U'\u202F' ? U'\u00A0' : U' ';
}

// Letters and their accents as one character, lines ended as documents end them, and nothing that can't be
// seen.
icu::UnicodeString tidy(std::string_view text) {
    icu::UnicodeString characters =
        icu::UnicodeString::fromUTF8({text.data(), int32_t(text.size())}).findAndReplace("\r\n", "\r");
    UErrorCode error = U_ZERO_ERROR;
    if (const icu::Normalizer2* composed = icu::Normalizer2::getNFCInstance(error))
        characters = composed->normalize(characters, error);
    icu::UnicodeString result;
    for (int32_t at = 0; at < characters.length(); at = characters.moveIndex32(at, 1)) {
        const UChar32 character = characters.char32At(at);
        if (character == U'\n' || character == 0x2028 || character == 0x2029) {
            result.append(u'\r');
        } else if (character == U'\r' || character == U'\t' ||
                   (u_charType(character) != U_FORMAT_CHAR && u_charType(character) != U_CONTROL_CHAR)) {
            result.append(plain_blank(character));
        }
    }
    return result;
}

struct Run {
    Place* place;
    std::string bytes;
};

// Stores one character after another; missing(character) is asked for the bytes of those that no place has.
template <class Missing>
std::vector<Run> distribute(const icu::UnicodeString& text, std::vector<Place>& places, Missing missing) {
    std::vector<Run> runs;
    for (int32_t at = 0, next; at < text.length(); at = next) {
        next = text.moveIndex32(at, 1);
        const std::u16string_view character(text.getBuffer() + at, size_t(next - at));
        std::optional<std::string> bytes;
        // Blanks and digits stay with the letters before them.
        if (!runs.empty()) bytes = runs.back().place->characters->from_unicode(character);
        for (Place& place : places) {
            if (bytes) break;
            bytes = place.characters->from_unicode(character);
            if (bytes) runs.push_back({&place, {}});
        }
        if (!bytes) {
            bytes = missing(character);
            if (!bytes) return {};
            if (runs.empty()) runs.push_back({&places[0], {}});
        }
        runs.back().bytes += *bytes;
    }
    return runs;
}

std::vector<Place> places_to_store(int16_t font) {
    const std::string family = GetOrvenaFontName(font);
    std::vector<Place> places = places_for(font, family);
    if (!places[0].characters->names_glyphs() && !family.empty())
        for (const uint16_t set : kMoreSets) places.push_back({-1, set, &CharacterSet::of(set)});
    return places;
}

std::vector<Run> distribute_or_refuse(std::string_view text, std::vector<Place>& places,
                                      std::string& missing) {
    return distribute(tidy(text), places, [&](std::u16string_view character) -> std::optional<std::string> {
        missing = to_utf8(character);
        return {};
    });
}

}  // namespace

int32_t AboutMissingCharacter(std::string_view character) {
    const std::u16string wanted = to_utf16(character);
    const bool some_font_has_it = std::ranges::any_of(kMoreSets, [&wanted](uint16_t set) {
        return CharacterSet::of(set).from_unicode(wanted).has_value();
    });
    return some_font_has_it ? kCharacterNotStored : kCharacterInNoFont;
}

TypedText StoreTypedText(std::string_view text, int16_t font) {
    const std::string family = GetOrvenaFontName(font);
    std::vector<Place> places = places_to_store(font);
    TypedText stored;
    const std::vector<Run> runs = distribute_or_refuse(text, places, stored.missing);
    for (const Run& run : runs) {
        if (run.place->id < 0) run.place->id = AddOrvenaFont(family, 1, {.character_set = run.place->set});
        if (run.place->id < 0) return {{}, to_utf8(run.place->characters->to_unicode(run.bytes))};
        stored.runs.push_back({run.place->id, run.bytes});
    }
    return stored;
}

std::u16string PreviewTypedText(std::string_view text, int16_t font, std::string& missing) {
    std::vector<Place> places = places_to_store(font);
    std::u16string read;
    for (const Run& run : distribute_or_refuse(text, places, missing))
        read += run.place->characters->to_unicode(run.bytes);
    return read;
}

std::vector<TypedRun> FitText(std::string_view text, int16_t font) {
    const icu::UnicodeString characters = tidy(text);
    if (characters.isEmpty()) return {};
    const auto bytes =
        CharacterSetOf(font).from_unicode({characters.getBuffer(), size_t(characters.length())});
    if (bytes) return {{font, *bytes}};

    std::vector<Place> places = places_for(font, GetOrvenaFontName(font));
    const int32_t last = HighestOrvenaFontCmper() == 0xFFFF ? 0 : HighestOrvenaFontCmper();
    for (int32_t id = 1; id <= last; ++id)
        if (ExistOrvenaFont(int16_t(id)) && !CharacterSetOf(int16_t(id)).names_glyphs())
            places.push_back({int16_t(id), 0, &CharacterSetOf(int16_t(id))});
    std::vector<TypedRun> fitted;
    for (const Run& run :
         distribute(characters, places, [](auto) { return std::optional<std::string>("?"); }))
        fitted.push_back({run.place->id, run.bytes});
    return fitted;
}

std::string FromDocumentText(std::string_view bytes, int16_t font) {
    return to_utf8(CharacterSetOf(font).to_unicode(bytes));
}

std::string ToDocumentText(std::string_view text, int16_t font, std::string* missing) {
    std::vector<Place> places{{font, 0, &CharacterSetOf(font)}};
    const std::vector<Run> runs = distribute(tidy(text), places, [missing](std::u16string_view character) {
        if (missing && missing->empty()) *missing = to_utf8(character);
        return std::optional<std::string>("?");
    });
    return runs.empty() ? std::string() : runs[0].bytes;
}
