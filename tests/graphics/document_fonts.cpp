#include "engine/graphics/fonts/document_fonts.h"

#include <gmock/gmock.h>

#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/fonts/font_metrics.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/records/tags.h"
#include "engine/store/document_store.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/edits.h"

namespace {

using testing::ElementsAre;

constexpr EFONTINFO kRoman{.character_set = kMacCharacterSets};
constexpr EFONTINFO kCyrillic{.character_set = kWindowsCharacterSets | 204};

class DocumentFonts : public testing::Test {
protected:
    DocumentFonts() {
        DeleteAllDocumentRecords();
        SetupTamsorFonts();
    }
    StCurrentDocument document_{1};
};

TEST_F(DocumentFonts, ANewDocumentHasMusicFirstAndTheProgramsFonts) {
    EXPECT_EQ(GetOrvenaFontName(0), platform::kMusicFamily);
    EXPECT_TRUE(CharacterSetOf(0).names_glyphs());
    EXPECT_EQ(GetOrvenaFontName(OrvenaFonts[kFontVerses].id), platform::kSerifFamily);
    EXPECT_EQ(CharacterSetOf(MatchOrvenaFontName("SYMBOL", 1)).to_unicode(std::string_view("a")), u"α");
    EXPECT_EQ(SetDefaultOrvenaFonts(), 0);
}

TEST_F(DocumentFonts, FontsAreFoundByNameAndByWhatTheirCodesMean) {
    const int16_t roman = AddOrvenaFont("Palatino", 1, kRoman);
    EXPECT_EQ(AddOrvenaFont("PALATINO", 1, kRoman), roman);
    const int16_t cyrillic = AddOrvenaFont("Palatino", 1, kCyrillic);
    EXPECT_EQ(cyrillic, roman + 1);
    EXPECT_EQ(MatchOrvenaFontName("palatino", roman + 1), cyrillic);
    EXPECT_EQ(AddOrvenaFontName("", 1), -1);

    // The music font's name doesn't give a text the number 0, and gaps are filled.
    DeleteOthersMultiple(kFontTag, 2);
    EXPECT_EQ(AddOrvenaFontName(platform::kMusicFamily, 1), 2);
}

TEST_F(DocumentFonts, WhatIsDrawnFollowsTheTableThroughUndo) {
    const int16_t font = AddOrvenaFont("Liberation Mono", 1, kRoman);
    const ORVENAFONT mono{font, 12, 0};
    const float wide = MetricsOf(mono).GetCharWidth('i', 12);
    EXPECT_FLOAT_EQ(wide, MetricsOf(mono).GetCharWidth('m', 12));
    {
        Edit edit(1);
        SetOrvenaFontInfo(font, "Liberation Serif", kCyrillic);
        edit.end();
    }
    EXPECT_LT(MetricsOf(mono).GetCharWidth('i', 12), wide);
    EXPECT_EQ(CharacterSetOf(font).to_unicode(std::string_view("\xCC")), u"М");
    FindCurrentStore()->history.UndoEdit();
    EXPECT_FLOAT_EQ(MetricsOf(mono).GetCharWidth('i', 12), wide);
    EXPECT_EQ(CharacterSetOf(font).to_unicode(std::string_view("\xCC")), u"Ã");
}

TEST_F(DocumentFonts, TypedTextFindsAFontThatCanStoreIt) {
    const int16_t serif = MatchOrvenaFontName(platform::kSerifFamily, 1);
    const int fonts = HighestOrvenaFontCmper();
    const TypedText plain = StoreTypedText("“Händel\u202F!”\r\ne\xCC\x81t\u2009\n", serif);
    EXPECT_THAT(plain.runs, ElementsAre(TypedRun{serif, "\xD2H\x8Andel\xCA!\xD3\r\x8Et \r"}));

    const TypedText mixed = StoreTypedText("Opus 1, Чайковский 音楽", serif);
    EXPECT_EQ(mixed.missing, "");
    ASSERT_EQ(mixed.runs.size(), 3u);
    std::u16string shown;
    for (const TypedRun& run : mixed.runs) {
        EXPECT_EQ(GetOrvenaFontName(run.font), platform::kSerifFamily);
        shown += CharacterSetOf(run.font).to_unicode(run.bytes);
    }
    EXPECT_EQ(shown, u"Opus 1, Чайковский 音楽");
    EXPECT_EQ(HighestOrvenaFontCmper(), fonts + 2);
    EXPECT_EQ(StoreTypedText("Чай", serif).runs[0].font, mixed.runs[1].font);

    EXPECT_EQ(StoreTypedText("Ж😀", serif).missing, "😀");
    EXPECT_EQ(StoreTypedText("&", 0).runs[0].bytes, "&");
    EXPECT_EQ(StoreTypedText("Ж", 0).missing, "Ж");

    std::string missing;
    EXPECT_EQ(ToDocumentText("Flöte Ж1", kRomanLetters, &missing), "Fl\x9Ate ?1");
    EXPECT_EQ(missing, "Ж");
    EXPECT_EQ(FromDocumentText("Fl\x9Ate"), "Flöte");
}

}  // namespace
