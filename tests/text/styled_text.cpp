#include "engine/text/styled_text.h"

#include <gmock/gmock.h>

#include <random>

#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/records/text_kinds.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/store/caret_commands.h"
#include "engine/store/document_store.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/file_info.h"
#include "engine/text/style_mask.h"
#include "engine/utility/texts/local_forms.h"
#include "platform/drawing/fonts.h"
#include "support/drawing.h"
#include "support/support.h"

namespace {

class StyledText : public testing::Test {
protected:
    StyledText() {
        DeleteAllDocumentRecords();
        SetupTamsorFonts();
        serif = DefaultFont_Serif();
        text.m_DefaultStyle.font = {serif, 12, 0};
    }
    // In words, without what every text begins with.
    std::string words(const STYLED_TEXT_STREAM& of) const {
        const std::string all = of.GetText(true), start = "^font(Liberation Serif,4096)^size(12)^nfx(0)";
        return all.starts_with(start) ? all.substr(start.size()) : all;
    }
    std::string words() const { return words(text); }

    StCurrentDocument document_{1};
    int16_t serif;
    STYLED_TEXT_STREAM text;
};

TEST_F(StyledText, CommandsBecomeStylesAndAreWrittenBack) {
    for (const char* caret_text : {
             "With ^^Caret",
             "Alle^size(18)gro ^font(Font0,0)^nfx(65)q^font(Liberation Sans,4096)^nfx(3) = 96\rnew line",
             "^color(65535 0 256)red^color(0 0 0)^tracking(-20)^baseline(-4)^superscript(8)x",
             "Page ^page(2) of ^total(), "
             "^date(1)^fdate(2)^time(1)^perftime(5)^as(7)^sharp()^flat()^natural()",
         }) {
        text.LoadText(caret_text);
        EXPECT_EQ(words(), caret_text);
        // The short form holds the same.
        STYLED_TEXT_STREAM again;
        again.m_DefaultStyle = text.m_DefaultStyle;
        again.LoadText(text.GetText());
        if (again != text) text.LoadText(caret_text), again.LoadText(text.GetText());  // the clock has ticked
        EXPECT_EQ(again, text) << caret_text;
    }
    text.LoadText("a\nb^^^nonsense(1) c^si");
    EXPECT_EQ(text.characters(), u"ab^ c");
    // What follows a colour has that of the block again, and a style without characters is none.
    TEXTSTYLE style;
    text.LoadText("^color(65535 0 0)a^color(0 0 0)bc");
    text.ReplaceText(2, 2, nullptr, "x^size(30)\n", true);
    EXPECT_TRUE(text.FindStyle(3, style));
    EXPECT_EQ(style, text.m_DefaultStyle);
    text.LoadText("");
    EXPECT_TRUE(text.FindStyle(0, style));
    EXPECT_EQ(style.font.size, 12);
}

TEST_F(StyledText, ArgumentsThatMakeNoSenseChangeNothing) {
    const struct {
        const char* commands;
        ORVENAFONT font;
    } cases[] = {
        {"^size(18)^size(0)^size(300)^size()^size x(5)", {serif, 18, 0}},
        {"^efx(Bold)^efx(italic)^efx(loud)", {serif, 12, kFontBold | kFontItalic}},
        {"^nfx(3)^efx(plain)", {serif, 12, 0}},
        {"^nfx(3)^nfx", {serif, 12, 0}},
        {"^font(font0)", {0, 12, 0}},
        {"^font( )^font(No Such Family)", {serif, 12, 0}},
        {"^\x86\x01\x01\x02\x03", {serif, 18, 0}},
        {"^\x86\x01\x01\x02\x7F", {serif, 12, 0}},
    };
    for (const auto& c : cases) {
        text.LoadText(std::string(c.commands) + ")x");
        TEXTSTYLE style;
        text.FindStyle(text.length() - 1, style);
        EXPECT_EQ(style.font, c.font) << c.commands;
    }
    EXPECT_EQ(MatchOrvenaFontName("No Such Family", 0), -1);  // loading changes no document
    text.ReplaceText(0, 0, nullptr, "^font(No Such Family)x", true);
    EXPECT_GT(MatchOrvenaFontName("No Such Family", 0), 0);
}

TEST_F(StyledText, RangesAreReplacedAndStyled) {
    text.LoadText("Slow ^nfx(1)and bold^nfx(0) end");
    text.ReplaceText(5, 8, nullptr, "^ then", false);
    EXPECT_EQ(words(), "Slow ^nfx(1)^^ then bold^nfx(0) end");

    TEXTSTYLE style;
    style.font.effects = kFontItalic;
    TEXT_STYLE_MASK mask;
    mask.set(kStyleItalic);
    text.ApplyStyleToRange(2, 8, style, mask, kApplyStyle);
    EXPECT_EQ(words(), "Sl^nfx(2)ow ^nfx(3)^^ t^nfx(1)hen bold^nfx(0) end");
    EXPECT_TRUE(text.GatherStyles(3, 7, style, mask));
    EXPECT_EQ(mask.GetEFXBits() & 3, int(kFontItalic));
    text.ApplyStyleToRange(0, 100, {}, TEXT_STYLE_MASK(true), kApplyStyle);
    EXPECT_EQ(text.GetText(true), "^font(Font0,0)^size(0)^nfx(0)Slow ^^ then bold end");
    EXPECT_EQ(text.styles().count(), 1);
    EXPECT_TRUE(text.FillFontSizes());
    EXPECT_TRUE(text.ScaleFont({}, {}, 1, 2));
    EXPECT_TRUE(text.SwapFont({0, 12, 0}, {0, 1, 0}, {serif, 0, 0}, {1, 0, 0}));

    text.ReplaceText(0, text.length(), nullptr, {}, false);
    text.AppendText("again^");
    EXPECT_EQ(words(), "again^^");
}

TEST_F(StyledText, LettersStayTheSameInAnotherFont) {
    const TypedText typed = StoreTypedText("Чай, a", serif);
    const TEXTSTYLE_LISTELEM cyrillic{.style = {.font = {typed.runs[0].font, 12, 0}}};
    text.ReplaceText(0, 0, &cyrillic, typed.runs[0].bytes, false);
    TEXTSTYLE sans;
    sans.font.id = DefaultFont_SansSerif();
    TEXT_STYLE_MASK mask;
    mask.set(kStyleFont);
    text.ApplyStyleToRange(0, 100, sans, mask, kApplyStyle);
    EXPECT_EQ(text.GetUnicode(0, 100), "Чай, a");
    EXPECT_TRUE(text.FindStyle(0, sans));
    EXPECT_EQ(GetOrvenaFontName(sans.font.id), platform::kSansFamily);
}

TEST_F(StyledText, InsertsShowTheDocumentAndStayWhole) {
    SaveFileInfoString("Чайковский ^^^^ “Opus 1”", kCaretTitle);
    EXPECT_EQ(GetFileInfoString(kCaretTitle), "Чайковский ^^^^ “Opus 1”");
    EXPECT_EQ(SaveFileInfoString("😀", kCaretTitle), "😀");
    put_text(kFileInfoText, 7, "a^subtitle()^sbtitle()b");
    EXPECT_EQ(GetFileInfoString(kCaretSubtitle), "ab");
    const std::string commands = "^title(), ^page(2)^composer()^dbflat()^date(0)";
    text.m_Environ.pageNumber = 5;
    text.LoadText(commands);
    const std::string shown = text.GetUnicode(0, text.length());
    EXPECT_EQ(shown, "Чайковский ^^^^ “Opus 1”, 7[Composer]𝄫" + FormatCurrentOrvenaDate(kShortDate));
    EXPECT_EQ(words(), commands);

    // Positions and edits within an insert take all of it.
    const int32_t composer = int32_t(text.characters().find(u"[C"));
    bool after = false;
    EXPECT_EQ(text.QuantizeToEmbed(composer + 2, 0, &after), composer);
    EXPECT_EQ(text.QuantizeToEmbed(composer + 7, 0, &after), composer + 10);
    EXPECT_TRUE(after);
    EXPECT_EQ(text.GetEmbedPageOffsets(0, text.length()), 2);
    text.ReplaceText(composer + 3, composer + 4, nullptr, "!", false);
    text.ReplaceText(4, 4, nullptr, "?", false);
    EXPECT_EQ(words(), "?^title(), ^page(2)!^dbflat()^date(0)");
    EXPECT_EQ(text.EmbedObject({.tag = kCaretPageNumber, .pageOffset = 1}, 0, 1, text.m_DefaultStyle), 1);
    EXPECT_EQ(text.GetEmbedPageOffsets(0, text.length()), 0);
}

TEST_F(StyledText, APartsNameIsATextBlockThatCanHoldInserts) {
    KCPartDefinition part;
    NEWTEXTBLOCK block;
    block.rawText = CreateRawTextBlock("Horn ^page(0)^partname()", kBlockText);
    part.name = block.SaveNEWTEXTBLOCK(0);
    part.SavePartDefinition(0);
    text.m_Environ.pageNumber = 3;
    text.LoadText("<^size(20)^partname()^size(12)>");
    EXPECT_EQ(text.characters(), u"<Horn 3Horn 3Horn 3>");  // it doesn't go on for ever
    EXPECT_EQ(words(), "<^size(20)^partname()^size(12)>");
    text.ReplaceText(1, 19, nullptr, "", false);
    EXPECT_EQ(words(), "<>");
}

TEST_F(StyledText, QuotesBecomeThoseOfPrintInTheFontsOwnCodes) {
    const bool before = std::exchange(SmartQuotes, true);
    for (const char typed : std::string_view("\"It's 'so'\" ")) text.AppendChar(typed);
    EXPECT_EQ(text.GetUnicode(0, text.length()), "“It’s ‘so’” ");
    text.LoadText("\"It's 'so'\" the dogs' ^font(Font0,0)\"");
    EXPECT_EQ(text.GetUnicode(0, text.length() - 1), "“It’s ‘so’” the dogs’ ");
    EXPECT_EQ(text[text.length() - 1], u'"');
    SmartQuotes = before;
}

TEST_F(StyledText, StoredTextsLoadIntoAllStreamsAndAreSavedWhenTheyChanged) {
    const uint16_t number = CreateRawTextBlock("a^size(12)^flat()^^b", kBlockText);
    RAW_TEXT_STREAM raw;
    STRIPPED_TEXT_STREAM stripped;
    EXPECT_TRUE(raw.LoadRawTextBlock(kBlockText, number));
    EXPECT_EQ(raw.GetText(), get_text(kBlockText, number));
    EXPECT_TRUE(stripped.LoadRawTextBlock(kBlockText, number));
    EXPECT_EQ(stripped.characters(), u"ab^b");
    EXPECT_EQ(stripped.GetText(), "ab^^b");
    EXPECT_FALSE(raw.LoadRawTextBlock(kBlockText, 99));
    EXPECT_EQ(raw.length(), 20);

    EXPECT_TRUE(text.LoadRawTextBlock(kBlockText, number));
    EXPECT_TRUE(text.SaveRawTextBlock(kBlockText, number));
    SetCurrentOrvenaDocumentDirtyFlag(kDocumentClean);
    text.LoadRawTextBlock(kBlockText, number);
    EXPECT_TRUE(text.SaveRawTextBlock(kBlockText, number));
    EXPECT_EQ(GetCurrentOrvenaDocumentDirtyFlag(), kDocumentClean);
}

TEST_F(StyledText, IsDrawnRunByRun) {
    const support::Drawing drawing(1300, 100, 300);
    SaveFileInfoString("Чайковский", kCaretComposer);
    text.LoadText(
        "^size(18)Waltz ^size(12)by ^nfx(2)^composer()^nfx(0) in ^nfx(4)B^sharp()^nfx(32) minor^nfx(0) "
        "^color(65535 0 0)^font(Font0,0)^size(24)q");
    float x = 10;
    for (int32_t run = 0, at = 0, end; at < text.length(); ++run, at = end) {
        end = text.runs().GetRunEnd(run, text.length(), false);
        const TEXTSTYLE& style = text.styles().FindStylePtr(text.runs()[run].style)->style;
        const SAVECOLOR saved;
        if (style.color != kColorOfBlock) SetTrueOrvenaColor(style.color);
        setfont(style.font);
        const auto characters = text.characters().substr(size_t(at), size_t(end - at));
        const float next = GetGraphicsContext().EGC_StringWide(characters, x, OVPU(30));
        EXPECT_TRUE(end == at || next > x);
        x = next;
    }
    drawing.save("styled-text");
}

// Any row of edits leaves each character with the style that it was given.
TEST_F(StyledText, RandomEditsKeepEveryCharactersStyle) {
    struct Character {
        char letter;
        int16_t size;
        bool operator==(const Character&) const = default;
    };
    std::mt19937 random(7);
    const auto pick = [&random](int32_t most) { return int32_t(random() % uint32_t(most + 1)); };
    const auto end = std::chrono::steady_clock::now() + support::soak_time();
    do {
        std::vector<Character> model;
        text.LoadText("");
        for (int edit = 0; edit < 60; ++edit) {
            const int32_t from = pick(int32_t(model.size())), to = from + pick(int32_t(model.size()) - from);
            TEXTSTYLE_LISTELEM style{.style = text.m_DefaultStyle};
            style.style.font.size = int16_t(10 + pick(3));
            if (pick(2) == 0) {
                TEXT_STYLE_MASK mask;
                mask.set(kStyleSize);
                text.ApplyStyleToRange(from, to, style.style, mask, kApplyStyle);
                for (int32_t at = from; at < to; ++at) model[size_t(at)].size = style.style.font.size;
            } else {
                const std::string typed(size_t(pick(4)), char('a' + pick(25)));
                text.ReplaceText(from, to, &style, typed, false);
                model.erase(model.begin() + from, model.begin() + to);
                model.insert(model.begin() + from, typed.size(), Character{typed[0], style.style.font.size});
            }
            std::vector<Character> now;
            for (int32_t at = 0; at < text.length(); ++at) {
                TEXTSTYLE there;
                ASSERT_TRUE(text.FindStyle(at, there));
                now.push_back({char(text[at]), there.font.size});
            }
            ASSERT_EQ(now, model);
            for (int32_t run = 1; run < text.runs().count(); ++run)
                ASSERT_NE(text.runs()[run].style, text.runs()[run - 1].style);
            ASSERT_LE(text.styles().count(), 4);
        }
    } while (std::chrono::steady_clock::now() < end);
}

// Whatever was edited, inserts stay whole, and the text is the same after it was stored.
TEST_F(StyledText, RandomEditsAroundInsertsAreStoredAsTheyShow) {
    KCPartDefinition part;
    NEWTEXTBLOCK block;
    block.rawText = CreateRawTextBlock("^size(20)Horn^size(10) in F", kBlockText);
    part.name = block.SaveNEWTEXTBLOCK(0);
    part.SavePartDefinition(0);
    text.m_Environ.pageNumber = 12345;
    const char* const pieces[] = {
        "", "a", "^page(1)", "^partname()", "^^", "^nfx(2)b^flat()", "^size(20)^partname()^size(9)c"};
    std::mt19937 random(11);
    const auto end = std::chrono::steady_clock::now() + support::soak_time();
    do {
        text.LoadText("");
        for (int edit = 0; edit < 40; ++edit) {
            const int32_t from = int32_t(random() % unsigned(text.length() + 1));
            const int32_t to = std::min(from + int32_t(random() % 8), text.length());
            if (random() % 3) {
                text.ReplaceText(from, to, nullptr, pieces[random() % std::size(pieces)], true);
            } else {
                TEXT_STYLE_MASK mask;
                mask.set(kStyleItalic);
                text.ApplyStyleToRange(from, to, {.font = {0, 0, uint16_t(random() & 2)}}, mask, kApplyStyle);
            }
            STYLED_TEXT_STREAM stored;
            stored.m_Environ = text.m_Environ;
            stored.LoadText(text.GetText());
            ASSERT_EQ(stored.characters(), text.characters());
            ASSERT_EQ(stored.GetText(true), text.GetText(true));
        }
    } while (std::chrono::steady_clock::now() < end);
}

}  // namespace
