#include "engine/text/syllables.h"

#include <gmock/gmock.h>

#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/records/text_kinds.h"
#include "engine/store/document_store.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/store/undo/edits.h"
#include "engine/text/caret_text.h"
#include "engine/text/styled_text.h"
#include "support/drawing.h"

namespace {

using testing::ElementsAre;

class Syllables : public testing::Test {
protected:
    Syllables() {
        DeleteAllDocumentRecords();
        SetupTamsorFonts();
    }
    // All syllables, each with what ends it.
    static std::vector<std::string> divide(std::string_view text) {
        std::vector<std::string> syllables;
        TEXTSTYLE style;
        std::string_view here = FirstSyllable(text, style);
        while (!here.empty()) {
            SyllableEnd end;
            const std::string_view next = NextSyllable(here, style, &end);
            STRIPPED_TEXT_STREAM characters;
            characters.LoadText(here.substr(0, here.size() - next.size()));
            std::string syllable = characters.GetPlainText(0, characters.length());
            syllable.resize(std::min(syllable.find_first_of("-_ "), syllable.size()));
            syllables.push_back(syllable + (end.hyphen ? "-" : "") + (end.extension ? "_" : ""));
            here = next;
        }
        return syllables;
    }
    StCurrentDocument document_{1};
};

TEST_F(Syllables, EndAtBlanksHyphensAndExtensions) {
    EXPECT_THAT(divide("  Hel-lo world_ ^^^size(9) a^nfx(1)b"),
                ElementsAre("Hel-", "lo", "world_", "^", "ab"));
    EXPECT_THAT(divide(" ^size(12) - _"), ElementsAre());
    const bool before = std::exchange(UseSmartWordExtensions, false);
    EXPECT_THAT(divide("world_ a"), ElementsAre("world", "a"));
    UseSmartWordExtensions = before;
}

TEST_F(Syllables, AreFoundByNumberInTheTextAsItIsNow) {
    const uint16_t number = CreateRawTextBlock("Glo-^size(20)ri-a in ex-cel-sis", kVerseText);
    EXPECT_EQ(CountSyllables(kVerseText, number), 7);
    const auto third = LockSyllable(kVerseText, number, 3), first = LockSyllable(kVerseText, number, 1);
    ASSERT_TRUE(third && first);
    EXPECT_TRUE(third->syllable.starts_with("a in"));
    EXPECT_EQ(third->style.font.size, 20);
    EXPECT_EQ(first->style.font, OrvenaFonts[kFontVerses]);
    EXPECT_FALSE(LockSyllable(kVerseText, number, 8));
    EXPECT_FALSE(LockSyllable(kVerseText, uint16_t(number + 1), 1));

    {
        Edit edit(1);
        put_text(kVerseText, number, "A-men");
        edit.end();
    }
    EXPECT_EQ(CountSyllables(kVerseText, number), 2);
    FindCurrentStore()->history.UndoEdit();
    EXPECT_EQ(CountSyllables(kVerseText, number), 7);
}

TEST_F(Syllables, ForeignLettersLeaveWhatFollowsThem) {
    const int16_t serif = DefaultFont_Serif();
    for (const std::string word : {"Dvořák", "Ψαλμός", "Чай", "タダ表", "a^b"}) {
        std::string text = MakeCaretText(StoreTypedText(word + "\x07", serif).runs, serif, serif) + "_" +
                           MakeCaretText(StoreTypedText("Hände", serif).runs, serif);
        EXPECT_TRUE(RemoveDelimiterFromSyllable(text, "_-", serif));
        STYLED_TEXT_STREAM read;
        read.m_DefaultStyle.font.id = serif;
        read.LoadText(text);
        EXPECT_EQ(read.GetUnicode(0, read.length()), word + " Hände");
    }
}

TEST_F(Syllables, AreDrawnAsWideAsTheyAreMeasured) {
    const support::Drawing drawing(300, 60, 200);
    TEXTSTYLE style;
    style.font = {DefaultFont_Serif(), 12, 0};
    const std::string lyric = "Sanc^nfx(2)^size(24)tus-^nfx(0) dominus";
    std::string_view text = lyric;
    const float width = GetSyllableWidth(text, style.font);
    // The hyphen may move closer to the letter before it.
    EXPECT_NEAR(PrintSyllable(text, 10, 15, style, true),
                width + 10 + GetGraphicsContext().EGC_CharWidth('-'), 1);
    EXPECT_TRUE(text.starts_with("^nfx(0) dom"));
    drawing.save("syllable");
    EXPECT_FLOAT_EQ(GetSyllableWidth("x^^-", style.font),
                    GetSyllableWidth("x", style.font) + GetSyllableWidth("^^", style.font));
}

}  // namespace
