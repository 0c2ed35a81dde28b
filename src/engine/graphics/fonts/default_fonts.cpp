#include "engine/graphics/fonts/default_fonts.h"

#include "engine/graphics/fonts/document_fonts.h"
#include "engine/records/tags.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/others.h"
#include "engine/utility/texts/texts.h"

namespace {

constexpr int kSystemFonts = 10100, kSansFonts = 10101, kSerifFonts = 10102, kSmallFonts = 10111;
constexpr int kNewDocumentFonts = 10108;
constexpr int32_t kFretboardFont = text_id(kNewDocumentFonts, 4);
constexpr int16_t kFretboardSize = 36;
constexpr int16_t kFirstTextFont = 1;

// The first family of the list that the document has.
int16_t find_font(int list) {
    for (int index = 1;; ++index) {
        const std::string_view name = platform::text(list, index);
        if (name.empty()) return -1;
        const int16_t id = MatchOrvenaFontName(name, kFirstTextFont);
        if (id >= 0) return id;
    }
}

int count_fonts() { return CountOtherCmpers(kFontTag, 0, false); }

}  // namespace

int16_t DefaultFont_System() { return find_font(kSystemFonts); }
int16_t DefaultFont_SansSerif() { return find_font(kSansFonts); }
int16_t DefaultFont_Serif() { return find_font(kSerifFonts); }
int16_t DefaultFont_Dialog_Small() { return find_font(kSmallFonts); }
int16_t DefaultFont_Fretboard() { return MatchOrvenaFontName(HardGetString(kFretboardFont), kFirstTextFont); }
int16_t DefaultFont_Music() { return MatchOrvenaFontName(GetOrvenaFontName(kMusicFontID), kFirstTextFont); }

int SetDefaultOrvenaFonts() {
    const int before = count_fonts();
    for (const int list : {kSystemFonts, kSansFonts, kSerifFonts, kSmallFonts})
        if (find_font(list) < 0) AddOrvenaFontName(platform::text(list, 1), kFirstTextFont);
    AddOrvenaFontName(HardGetString(kFretboardFont), kFirstTextFont);
    AddOrvenaFontName("Symbol", kFirstTextFont);
    return count_fonts() - before;
}

void SetupTamsorFonts() {
    constexpr int kFontsOfNewDocuments = 4;
    for (int index = 1; index <= kFontsOfNewDocuments; ++index) {
        const std::string_view name = platform::text(kNewDocumentFonts, index);
        SetOrvenaFontInfo(int16_t(index - 1), name, EFONTINFO::GetOSFontInfo(name));
    }
    SetDefaultOrvenaFonts();
    constexpr int16_t kUnused = 13;  // keeps what it has
    const int16_t serif = DefaultFont_Serif();
    for (int16_t slot = 0; slot < kStandardFonts; ++slot) {
        if (slot == kUnused) continue;
        OrvenaFonts[slot] = StdOrvenaFonts[slot];
        if (OrvenaFonts[slot].id != kMusicFontID) OrvenaFonts[slot].id = serif;
    }
    OrvenaFonts[kFontFretboards] = {DefaultFont_Fretboard(), kFretboardSize, 0};
}
