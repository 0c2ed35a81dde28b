#include "engine/files/conversion/options/option_steps.h"
#include "engine/files/conversion/options/option_words.h"
#include "engine/files/conversion/options/standard_fonts.h"
#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/records/tags.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "engine/utility/texts/texts.h"
#include "engine/utility/texts/unicode.h"
#include "texts/10108-fonts-of-new-documents.h"

using namespace option_places;
using namespace conversion;

// The fonts of a document, and the table of what it uses them for.

namespace {

void copy_font(int16_t from, std::initializer_list<int16_t> to) {
    const StStandardFonts fonts;
    for (const int16_t slot : to) OrvenaFonts[slot] = OrvenaFonts[from];
}

}  // namespace

// A font's name lay alone, and what is known of the font beside it.
void MakeFontTable_TmxR32(Conversion&) {
    constexpr int16_t kOldInfoTag = 143;
    std::vector<int16_t> ids;
    for (eOtherKey key; key.SweepOthers(kFontTag); key.inci = kAfterLastInci)
        ids.push_back(int16_t(key.cmper));
    for (const int16_t id : ids) {
        const std::string bytes = LoadStringFromOthers(kFontTag, uint16_t(id), 0);
        if (bytes.empty()) {
            DeleteOthersMultiple(kFontTag, uint16_t(id));
            continue;
        }
        EFONTINFO info;
        const bool is_known = LoadOther(kOldInfoTag, uint16_t(id), 0, &info);
        const std::string name = to_utf8(info.name_letters().to_unicode(bytes));
        SetOrvenaFontInfo(id, name, is_known ? info : EFONTINFO::GetOSFontInfo(name));
        DeleteOthersMultiple(kOldInfoTag, uint16_t(id));
    }
}

void SetDefaultFonts(Conversion&) { SetDefaultOrvenaFonts(); }
void LoadFontTable(Conversion&) { option_places::load(kStandardFontTable, OrvenaFonts); }
void StoreFontTable(Conversion&) { const StStandardFonts fonts; }

// Fonts lay among other options, two in a record.
void ConvertFontOptions_TmxR30(Conversion&) {
    constexpr int16_t kNameTag = 18, kClefFontTag = 53, kNameJustificationTag = 23;
    constexpr struct {
        int16_t tag;
        int16_t place;
        EFONTIDX font;
        bool stays;  // with other options in the record
    } kFonts[] = {
        {16, 0, kFontMusic, false},         {16, 3, kFontChords, false}, {17, 0, kFontTimeSignatures, false},
        {17, 3, kFontKeySignatures, false}, {19, 0, kFontEndings, true}, {39, 1, EFONTIDX(12), true},
        {40, 0, kFontTextBlocks, false},    {40, 3, kFontVerses, false}, {41, 0, kFontChoruses, false},
        {41, 3, kFontSections, false},      {50, 0, kFontTuplets, true}, {51, 0, kFontChordAlterations, true},
    };
    {
        const StStandardFonts fonts;
        for (const auto& [tag, place, font, stays] : kFonts) {
            if (!ExistOther(tag, kOptionsCmper)) continue;
            int16_t words[3];
            for (int16_t i = 0; i < 3; ++i) {
                const Word old = word(tag, int16_t(place + i));
                words[i] = int16_t(old.load().value_or(0));
                if (stays) old.save(0);
            }
            OrvenaFonts[font] = {words[0], words[1], uint16_t(words[2])};
        }
        if (ExistOther(kNameTag, kOptionsCmper))
            OrvenaFonts[kFontClefs].id = int16_t(take_option(word(kNameTag, 0)));
        if (ExistOther(kClefFontTag, kOptionsCmper)) {
            const int16_t size = int16_t(take_option(word(kClefFontTag, 4)));
            OrvenaFonts[kFontClefs].size = size ? size : OrvenaFonts[kFontMusic].size;
            OrvenaFonts[kFontClefs].effects = uint16_t(take_option(word(kClefFontTag, 5)));
        }
        const int16_t text_font = OrvenaFonts[kFontVerses].id;
        OrvenaFonts[13] = {text_font, 10, 0};
        OrvenaFonts[kFontChordSuffixes] = {text_font, 18, 0};
        OrvenaFonts[kFontExpressions] = {text_font, 12, 0};
        OrvenaFonts[16] = {text_font, 12, kFontItalic};
    }
    delete_options({16, 17, 40, 41});

    if (!ExistOther(kNameJustificationTag, kOptionsCmper)) return;
    const int32_t justification = take_option(word(kNameJustificationTag, 4));
    OTHERBLOCK name;
    if (!LoadOther(kNameTag, kOptionsCmper, 0, &name)) return;
    std::shift_left(std::begin(name.words), std::end(name.words), 1);
    name.words[5] = uint16_t(justification);
    SaveOther(kNameTag, kOptionsCmper, 0, &name);
}

void AddChordFont_TmxR32(Conversion&) {
    const int16_t id = AddOrvenaFontName(HardGetString(kFretboardFontName), 1);
    const StStandardFonts fonts;
    if (id >= 0) OrvenaFonts[kFontFretboards] = {id, 36, 0};
}

void AddFonts_TmxR35b6(Conversion&) {
    copy_font(kFontMusic, {18, 19, 20, 21, 22, 23, 24, 25, 26, 27, 44});
    copy_font(13, {kFontTablature, kFontOctaveUp});
    // Accidentals of keys have symbols of their own: those of notes until now.
    const auto symbol = [](const Word& note, MusicSymbol key) {
        return note.load().value_or(StdMusicSymbols[key]);
    };
    write_options(60, {symbol(word(20, 5), kSymbolKeyNatural), symbol(word(21, 0), kSymbolKeyFlat),
                       symbol(word(21, 1), kSymbolKeySharp), symbol(word(21, 3), kSymbolKeyDoubleFlat),
                       symbol(word(21, 2), kSymbolKeyDoubleSharp), 0});
}
void AddFont_TmxR35b8(Conversion&) { copy_font(kFontMusic, {kFontOctaveUp}); }
void AddFont_TmxR35b3(Conversion&) {
    const StStandardFonts fonts;
    OrvenaFonts[kFontMeasureNumbers] = {DefaultFont_Serif(), 10, 0};
}
void AddFonts_TmxR36(Conversion&) {
    copy_font(kFontOctaveUp,
              {kFontOctaveDown, kFontTwoOctavesUp, kFontTwoOctavesDown, kFontTrills, kFontWavyLines});
    copy_font(kFontChords, {kFontChordSuffixes});
    copy_font(kFontStaffNames, {33});
}
void AddFont_TmxR37b6(Conversion&) { copy_font(33, {39}); }
