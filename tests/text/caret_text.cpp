#include "engine/text/caret_text.h"

#include <gtest/gtest.h>

#include "engine/graphics/fonts/default_fonts.h"
#include "engine/store/caret_commands.h"
#include "engine/store/document_store.h"
#include "engine/text/font_descriptions.h"
#include "engine/text/stored_texts.h"
#include "engine/text/style_mask.h"

namespace {

class CaretText : public testing::Test {
protected:
    CaretText() {
        DeleteAllDocumentRecords();
        SetupTamsorFonts();
    }
    StCurrentDocument document_{1};
};

TEST_F(CaretText, CharactersAreConvertedByTheirFontAndCommandsStay) {
    const std::string text = "ab^^^font(Font0)cd ^title()e^\x85\x01\x01\x01\x02";
    TEXTSTYLE style;
    style.font.id = DefaultFont_Serif();
    const auto mark = [](int16_t font, std::string_view characters) {
        return "<" + std::to_string(font) + std::string(characters) + ">";
    };
    EXPECT_EQ(ConvertCaretText(text, style, mark),
              "<1ab>^^^font(Font0)<0cd >^title()<0e>^\x85\x01\x01\x01\x02");
    EXPECT_EQ(AdvancePastNextCaretCommand(text, style), "cd ^title()e^\x85\x01\x01\x01\x02");
    EXPECT_EQ(style.font.id, 0);
}

TEST_F(CaretText, OldProgramsGetOneCommandForEachEffect) {
    EXPECT_EQ(CreatePreR9EfxFormatString(0), "^efx(plain)");
    EXPECT_EQ(CreatePreR9EfxFormatString(kFontBold | kFontHidden), "^efx(plain)^efx(bold)^efx(hidden)");
    EXPECT_EQ(CreateFontFormatString(99), "");
}

TEST_F(CaretText, ANumberTakesThePlaceOfASingleSign) {
    std::string text = "Take ##1 #";
    EXPECT_EQ(find_pound(text, 0), 8u);
    EXPECT_EQ(text, "Take #1 #");
}

TEST_F(CaretText, FontsAreDescribedAsFarAsASelectionAgrees) {
    const ORVENAFONT font{DefaultFont_Serif(), 12, kFontBold | kFontStrikeout | kFontAbsolute};
    EXPECT_EQ(GetOrvenaFontDescription(font), "Liberation Serif 12 (Fixed) Bold Strikeout");
    EXPECT_EQ(BuildFontEfxString(kFontAbsolute), "Plain");
    TEXT_STYLE_MASK same(true);
    EXPECT_EQ(GetOrvenaFontDescription(font, same), GetOrvenaFontDescription(font));
    same.DiffStyles(font, {0, 12, kFontBold}, false);
    EXPECT_EQ(GetOrvenaFontDescription(font, same), "Mixed Fonts 12 Bold Mixed Styles");

    TEXTSTYLE style, less;
    less.font.size = -20;
    style.font = font;
    TEXT_STYLE_MASK(true).ApplyStyle(style, less, kAddToSize);
    EXPECT_EQ(style.font, (ORVENAFONT{font.id, 1, font.effects}));
}

}  // namespace
