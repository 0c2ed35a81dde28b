#include "engine/graphics/typed_text.h"

#include <unicode/normalizer2.h>
#include <unicode/uchar.h>

#include <algorithm>
#include <optional>

#include "engine/graphics/character_set.h"
#include "engine/graphics/document_fonts.h"
#include "engine/utility/unicode.h"

namespace {

// What a family can be added with, from the letters that are most at home in it.
constexpr uint16_t kMoreSets[] = {
    kMacCharacterSets,            // Roman
    kMacCharacterSets | 29,       // Central Europe
    kMacCharacterSets | 7,        // Cyrillic
    kMacCharacterSets | 6,        // Greek
    kWindowsCharacterSets | 162,  // Turkish
    kWindowsCharacterSets | 186,  // Baltic
    kWindowsCharacterSets | 163,  // Vietnamese
    kWindowsCharacterSets | 177,  // Hebrew
    kWindowsCharacterSets | 178,  // Arabic
    kMacCharacterSets | 21,       // Thai
    kMacCharacterSets | 1,        // Japanese
    kMacCharacterSets | 25,      kMacCharacterSets | 2,
    kMacCharacterSets | 3  // Chinese in both forms, Korean
};

// A font that a run can be in: one of the document's, or one to add.
struct Place {
    int16_t id;  // -1: to add
    uint16_t set;
    const CharacterSet* characters;
};

std::vector<Place> places_for(int16_t font, const std::string& family) {
    std::vector<Place> places{{font, 0, &CharacterSetOf(font)}};
    if (places[0].characters->names_glyphs() || family.empty()) return places;
    for (int16_t id = 0; (id = MatchOrvenaFontName(family, int16_t(id + 1))) > 0;)
        if (id != font) places.push_back({id, 0, &CharacterSetOf(id)});
    for (const uint16_t set : kMoreSets) places.push_back({-1, set, &CharacterSet::of(set)});
    return places;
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
        } else if (u_charType(character) != U_FORMAT_CHAR) {
            result.append(character);
        }
    }
    return result;
}

}  // namespace

TypedText StoreTypedText(std::string_view text, int16_t font) {
    const std::string family = GetOrvenaFontName(font);
    std::vector<Place> places = places_for(font, family);
    const icu::UnicodeString characters = tidy(text);

    struct Run {
        Place* place;
        std::string bytes;
    };
    std::vector<Run> runs;
    for (int32_t at = 0, next; at < characters.length(); at = next) {
        next = characters.moveIndex32(at, 1);
        const std::u16string_view character(characters.getBuffer() + at, size_t(next - at));
        std::optional<std::string> bytes;
        // Blanks and digits stay with the letters before them.
        if (!runs.empty()) bytes = runs.back().place->characters->from_unicode(character);
        for (Place& place : places) {
            if (bytes) break;
            bytes = place.characters->from_unicode(character);
            if (bytes) runs.push_back({&place, {}});
        }
        if (!bytes) return {{}, to_utf8(character)};
        runs.back().bytes += *bytes;
    }

    TypedText stored;
    for (const Run& run : runs) {
        if (run.place->id < 0) run.place->id = AddOrvenaFont(family, 1, {.character_set = run.place->set});
        if (run.place->id < 0) return {{}, to_utf8(run.place->characters->to_unicode(run.bytes))};
        stored.runs.push_back({run.place->id, run.bytes});
    }
    return stored;
}
