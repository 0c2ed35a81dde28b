#include "engine/text/same_letters.h"

#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/records/fonts.h"

static bool has_letters(int16_t font, EFONTINFO& info) {
    return font != kMusicFontID && GetOrvenaFontInfo(font, info) &&
           !CharacterSet::of(info.character_set).names_glyphs();
}

int16_t font_with_same_letters(int16_t wanted, int16_t now, bool add) {
    EFONTINFO wanted_info, info;
    if (!has_letters(wanted, wanted_info) || !has_letters(now, info)) return wanted;
    if (&CharacterSetOf(wanted) == &CharacterSetOf(now)) return wanted;
    const std::string family = GetOrvenaFontName(wanted);
    const int16_t found = add ? AddOrvenaFont(family, 1, info) : MatchOrvenaFontName(family, 1, &info);
    return found < 0 ? now : found;
}
