#include <gmock/gmock.h>

#include <random>

#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/display/overlay.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/records/text_kinds.h"
#include "engine/store/caret_commands.h"
#include "engine/store/document_store.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/aligned_text.h"
#include "engine/text/caret_text.h"
#include "engine/text/file_info.h"
#include "engine/text/style_mask.h"
#include "engine/text/text_marks.h"
#include "support/drawing.h"
#include "support/support.h"

namespace {

// A block that notes what has to be painted again.
class EditedText : public ALIGNED_TEXT_BLOCK {
public:
    std::vector<ERECT> erased;

protected:
    void EraseRect(const ERECT& place) override { erased.push_back(place); }
};

class TextBlocks : public testing::Test {
protected:
    TextBlocks() {
        DeleteAllDocumentRecords();
        SetupTamsorFonts();
        SaveFileInfoString("Wanderers Nachtlied", kCaretTitle);
        SaveFileInfoString("Чайковский", kCaretComposer);
    }

    void load(FORMATTED_TEXT_BLOCK& text, std::string_view caret_text, int16_t width, JUSTIFY justify,
              int16_t height = 0) {
        text.m_TextBlock = NEWTEXTBLOCK();
        text.m_DefaultStyle = {.font = OrvenaFonts[kFontTextBlocks]};
        text.m_TextBlock.width = width;
        text.m_TextBlock.height = height;
        text.m_TextBlock.SetJustify(justify);
        text.ReloadTextBlock(caret_text);
    }

    // Each line's characters, as they break.
    static std::string shown(const FORMATTED_TEXT_BLOCK& text) {
        std::string lines;
        for (int32_t i = 0; i < text.lines().count(); ++i) {
            const int32_t start = text.lines()[i].textIndex;
            lines += text.GetPlainText(start, text.GetSegmentEndIndex(start));
            lines += '|';
        }
        return lines;
    }

    StCurrentDocument document_{1};
};

const char* const kPoem =
    "^size(12)\x86"
    "ber allen ^nfx(2)Gipfeln^nfx(0) ist Ruh, in allen ^nfx(1)Wipfeln^nfx(0) sp\x9Frest du kaum einen "
    "Hauch; die ^size(18)V\x9Agelein^size(12) schweigen im Walde. ^nfx(4)Warte nur, balde^nfx(0) ruhest du "
    "auch.\r\rIn B^flat() or F^sharp(), page ^page(0), by ^composer().";

TEST_F(TextBlocks, AreSeenOnATitlePage) {
    const support::Drawing drawing(1500, 1900, 300);
    const auto frame = [](FORMATTED_TEXT_BLOCK& text) {
        text.m_TextBlock.set_frame_inset(8 * 64);
        text.m_TextBlock.set_frame_line_width(96);
    };
    ALIGNED_TEXT_BLOCK text;
    text.m_Environ.pageNumber = 7;
    load(text, "^size(24)^nfx(1)^title()^nfx(0)\r^size(14)^nfx(2)for voice and piano", 0, kJustifyCentre);
    text.Align(750, 1880, kAlignCentre, kAlignTop);
    text.Draw();
    int32_t y = 1680;
    for (const JUSTIFY justify : {kJustifyLeft, kJustifyRight, kJustifyCentre, kJustifyFull}) {
        load(text, kPoem, 640, justify);
        frame(text);
        text.Align(OVPU(justify % 2 ? 790 : 50), OVPU(y), kAlignLeft, kAlignTop);
        text.Draw();
        if (justify % 2) y -= 510;
    }
    // In a ring, so that most lines have two parts.
    EGraphicsPath ring;
    ring.SetPathFloat(true);
    ring.Append_st_startobject(0, 0);
    ring.Append_st_ellipse(OVPU(600), OVPU(460));
    ring.Append_st_stroke();
    ring.Append_st_startobject(OVPU(200), OVPU(150));
    ring.Append_st_ellipse(OVPU(200), OVPU(160));
    ring.Append_st_stroke();
    ring.Append_End();
    text.m_TextBlock.shape = uint16_t(ring.SaveShape(0));
    text.m_TextBlock.set_frame_inset(12 * 64);
    text.m_TextBlock.SetJustify(kJustifyFull);
    std::string words;
    while (words.size() < 600) words += "ohne allen Gipfeln ist Ruh ";
    text.ReloadTextBlock("^size(10)" + words);
    text.Align(50, 600, kAlignLeft, kAlignTop);
    text.Draw();
    text.m_TextBlock = {};
    text.ReloadTextBlock("^size(10)Page ^page(0), ^date(1)");
    text.Align(1450, 20, kAlignRight, kAlignBottom);
    text.Draw();
    drawing.save("title-page");
}

TEST_F(TextBlocks, BreakTheirLinesAlikeAtEveryZoomAndOnPaper) {
    std::string words;
    for (int i = 0; i < 12; ++i) words += kPoem;
    std::vector<std::string> lines;
    for (const float percent : {25.f, 33.3f, 100.f, 1000.f})
        for (const uint16_t output : {kOutputScreen, kOutputPrinting}) {
            const ESCALING scaling(percent);
            const GState before = GState::CurGState;
            GState::CurGState.SetOutputState(output);
            FORMATTED_TEXT_BLOCK text;
            load(text, words, 777, kJustifyFull);
            lines.push_back(shown(text));
            GState::CurGState = before;
        }
    EXPECT_GT(std::ranges::count(lines[0], '|'), 60);
    EXPECT_THAT(lines, testing::Each(lines[0]));
}

TEST_F(TextBlocks, BreakLinesWhereTheyHaveTo) {
    const struct {
        const char* text;
        int16_t width, height;
        bool wraps;
        const char* lines;
    } cases[] = {
        {"", 0, 0, true, "|"},
        {"one two", 0, 0, true, "one two|"},
        {"one\r\r two\r", 0, 0, true, "one\r|\r| two\r||"},
        {"one two three", 120, 0, true, "one |two |three|"},
        {"a bcdefghijkl m n", 90, 0, true, "a |bcd|efgh|ijkl |m n|"},
        {"one two three", 90, 0, false, "one |two |thre|e|"},
        {"one two three", 120, 100, true, "one |two |three|"},  // the last one doesn't show
        {"one two three four", 120, 90, true, "one |two |three four|"},
        {"W", 10, 100, true, "W|"},
    };
    for (const auto& c : cases) {
        FORMATTED_TEXT_BLOCK text;
        text.m_TextBlock.SetWordWrap(c.wraps);
        text.m_TextBlock.width = c.width;
        text.m_TextBlock.height = c.height;
        text.m_DefaultStyle.font = OrvenaFonts[kFontTextBlocks];
        text.ReloadTextBlock(c.text);
        EXPECT_EQ(shown(text), c.lines) << c.text;
    }
}

// What a text covers when it is drawn is what its carets and its frame say, and clicks come out where carets
// stand.
TEST_F(TextBlocks, AreHitWhereTheyAreDrawn) {
    for (const JUSTIFY justify :
         {kJustifyLeft, kJustifyRight, kJustifyCentre, kJustifyFull, kJustifyFullAlways})
        for (const int16_t width : {0, 640}) {
            ALIGNED_TEXT_BLOCK text;
            load(text, std::string(kPoem) + "\t^tracking(100)end", width, justify);
            text.Align(900, 500, kAlignRight, kAlignMiddle);
            for (int32_t index = 0; index <= text.length(); ++index) {
                if (text.QuantizeToEmbed(index, 0) != index) continue;
                for (const bool at_line_end : {false, true}) {
                    const auto caret = text.TextToPt(index, at_line_end);
                    bool found_end;
                    const int32_t found = text.PtToText({caret.at.x, caret.at.y + 5}, &found_end, false);
                    EXPECT_EQ(text.TextToPt(found, found_end).at, caret.at) << index;
                }
            }
            EOBJDATA drawn;
            drawn.StartOrvenaObject(kObjectTextBlock);
            {
                const MeasureScope measure;
                text.Draw();
            }
            drawn.EndOrvenaObject();
            const ERECT ink = drawn.GetERECT(), frame = text.GetBoundRect();
            EXPECT_EQ(frame.right, OVPU(900));
            if (width == 0 || justify >= kJustifyFull) {
                EXPECT_NEAR(ink.left.value, frame.left.value, 1) << justify << ' ' << width;
                EXPECT_NEAR(ink.right.value, frame.right.value, 1) << justify << ' ' << width;
            }
        }
}

// A line's words stand in one order, in however many fonts and styles it is.
TEST_F(TextBlocks, KeepTheOrderOfWordsThatRunToTheLeft) {
    const auto dots = [this](const std::string& caret_text) {
        const support::Drawing drawing(700, 80);
        ALIGNED_TEXT_BLOCK text;
        load(text, caret_text, 0, kJustifyLeft);
        text.Align(10, 70, kAlignLeft, kAlignTop);
        text.Draw();
        std::string all;
        for (OVPU y; y < OVPU(80); y += 1)
            for (OVPU x; x < OVPU(700); x += 1) all += char(drawing.dot(x, y).green);
        return all;
    };
    const int16_t roman = OrvenaFonts[kFontTextBlocks].id, hebrew = StoreTypedText("אב", roman).runs[0].font;
    const auto in = [](int16_t font, std::string_view text) {
        return CreateFontFormatString(font) + ToDocumentText(text, font);
    };
    EXPECT_TRUE(dots(in(roman, "Song of ") + in(hebrew, "אב גד, for voice")) ==
                dots(in(hebrew, "Song of אב גד, for voice")));
    EXPECT_TRUE(dots(in(roman, "(") + in(hebrew, "אב 12)")) == dots(in(hebrew, "(אב 12)")));
    EXPECT_TRUE(dots(in(hebrew, "אב ") + "^color(1 0 0)" + ToDocumentText("גד", hebrew)) ==
                dots(in(hebrew, "אב גד")));
    EXPECT_TRUE(dots(in(roman, "of ") + in(hebrew, "אב\tגד to")) == dots(in(hebrew, "of אב\tגד to")));
}

// However a text is edited, it is laid out as if it were new.
TEST_F(TextBlocks, AreEditedLineByLine) {
    const char* const pieces[] = {
        "",        "a",           " ",  "\r", "word ", "^size(20)Big^size(9)", "unbreakablelongword",
        "^flat()", "^composer()", "\t", "i"};
    std::mt19937 random(3);
    const auto pick = [&random](int32_t n) { return int32_t(random() % uint32_t(n)); };
    const auto end = std::chrono::steady_clock::now() + support::soak_time();
    do {
        EditedText text;
        load(text, kPoem, int16_t(pick(3) * 160), JUSTIFY(pick(5)), int16_t(pick(2) * 500));
        text.m_TextBlock.SetLineSpacingIsPercent(pick(4) != 0);
        text.m_TextBlock.lineSpacing = int16_t(50 + pick(80));
        text.m_TextBlock.SetWordWrap(pick(4) != 0);
        text.Align(OVPU(pick(100)), OVPU(pick(100)), HRZALIGN(pick(3)), VRTALIGN(pick(3)));
        text.Format();
        for (int edit = 0; edit < 40; ++edit) {
            const int32_t from = pick(text.length() + 1),
                          to = std::min(text.length(), from + pick(3) * pick(20));
            if (pick(4)) {
                text.ReplaceText(from, to, nullptr, pieces[pick(std::size(pieces))], true);
            } else {
                TEXT_STYLE_MASK mask;
                mask.set(kStyleSize);
                text.ApplyStyleToRange(from, to, {.font = {0, int16_t(8 + pick(20)), 0}}, mask, kApplyStyle);
            }
            EditedText whole = text;
            whole.Format();
            ASSERT_EQ(text.lines(), whole.lines()) << shown(text) << "\n\n" << shown(whole);
            ASSERT_EQ(text.GetBoundRect(), whole.GetBoundRect());
        }
    } while (std::chrono::steady_clock::now() < end);
}

TEST_F(TextBlocks, PaintOnlyWhatAnEditChanged) {
    EditedText text;
    load(text, kPoem, 640, kJustifyFull);
    text.erased.clear();
    const int32_t at = int32_t(text.characters().find(u"Hauch"));
    text.ReplaceText(at, at + 1, nullptr, "R", false);
    const ERECT line = text.lines()[text.lines().FindSegment(at)].bounds;
    EXPECT_THAT(text.erased,
                testing::Each(ERECT{line.left - 8, line.top + 2, line.right + 8, line.bottom - 2}));
    EXPECT_FALSE(text.erased.empty());
}

TEST_F(TextBlocks, HaveAllPaintedThatAnEditChanged) {
    const struct {
        const char* text;
        int16_t width;
        bool framed;
        const char* typed;
    } cases[] = {{"^nfx(2)^size(14)one\r", 300, false, "f"}, {"one", 0, true, "\rtwo, three"}};
    for (const auto& c : cases) {
        EditedText text;
        load(text, c.text, c.width, kJustifyLeft);
        text.m_TextBlock.set_frame_inset(c.framed ? 20 * 64 : 0);
        text.m_TextBlock.set_frame_line_width(c.framed ? 4 * 64 : 0);
        text.Align(50, 250, kAlignLeft, kAlignTop);
        const auto picture = [&text] {
            const support::Drawing drawing(400, 300, 400);  // a dot for each OVPU
            text.Draw();
            return drawing.image();
        };
        const platform::Image before = picture();
        text.erased.clear();
        const TEXTSTYLE_LISTELEM slanted{.style = {.font = {DefaultFont_Serif(), 14, kFontItalic}}};
        text.ReplaceText(text.length(), text.length(), &slanted, c.typed, false);
        const platform::Image after = picture();
        int forgotten = 0;
        for (int y = 0; y < 300; ++y)
            for (int x = 0; x < 400; ++x)
                forgotten += before.dot(x, y) != after.dot(x, y) &&
                             std::ranges::none_of(text.erased, [&](const ERECT& r) {
                                 return x >= r.left.value && x < r.right.value && 300 - y <= r.top.value &&
                                        300 - y > r.bottom.value;
                             });
        EXPECT_EQ(forgotten, 0) << c.text;
    }
}

TEST_F(TextBlocks, CanBeTypedIntoBeforeAnythingIsLoaded) {
    FORMATTED_TEXT_BLOCK text;
    text.m_DefaultStyle.font = OrvenaFonts[kFontTextBlocks];
    text.m_TextBlock.height = 400;
    EXPECT_EQ(text.PtToText(text.TextToPt(0).at), 0);
    text.AppendText("one\rtwo");
    EXPECT_EQ(shown(text), "one\r|two|");
    EXPECT_EQ(text.PtToText({0, -300}), text.length());  // below the last line
}

TEST_F(TextBlocks, ShowALineThatReachesBelowTheLastOne) {
    const support::Drawing drawing(200, 300, 100);
    ALIGNED_TEXT_BLOCK text;
    load(text, "^size(48)I\r^size(8)small", 0, kJustifyLeft);
    text.SetLineSpacing(true, 50);
    text.Align(0, 300, kAlignLeft, kAlignTop);
    text.Draw();
    EXPECT_LT(drawing.dot(32, 220).red, 50);
}

// A selection over two lines, an insert that wraps, the halo of a block with a width; beside it a turned
// shape with a text in it.
TEST_F(TextBlocks, AreSeenWhileTheyAreEdited) {
    const support::Drawing drawing(900, 300, 300);
    ALIGNED_TEXT_BLOCK text;
    load(text, "The song ^title() has ^nfx(128)hidden^nfx(0) words\tand a tab.", 480, kJustifyLeft);
    text.Align(40, 270, kAlignLeft, kAlignTop);
    int32_t start;
    const int32_t end = text.FindWordContainingIndex(int32_t(text.characters().find(u"ords")), start).end;
    EXPECT_EQ(text.GetPlainText(start, end), "words");

    Overlay overlay([](const EFRECT&, float) {});
    OverlayItems selection(overlay), halo(overlay), inserts(overlay);
    RECTLIST places;
    text.CalcSelectionRegion(start - 7, end, places);
    places.Draw(selection);
    halo.set(HaloItems(text, GetHaloRect(text, true)));
    inserts.set(InsertFrames(text));
    EXPECT_EQ(places.count(), 2);
    EXPECT_EQ(inserts.items().size(), 6u);  // two frames, each open on one side
    overlay.paint_below_music();
    text.Draw();
    overlay.paint_above_music();

    EGraphicsPath shape;
    shape.Append_st_startobject(0, 0, EROTATION(0.5));
    shape.Append_st_rlineto(OVPU(240), OVPU(0));
    shape.Append_st_textblock(CreateRawTextBlock("^nfx(2)glissando", kSmartShapeText), kSmartShapeText,
                              kAlignRight, kAlignTop, kJustifyLeft);
    shape.Append_st_stroke();
    shape.Append_End();
    shape.ProcessPath(OVPU(620), OVPU(60), true);
    EXPECT_GT(to_ovpu(shape.bounds.top), OVPU(200));  // the line ends at 175
    drawing.save("edited-text");
}

TEST_F(TextBlocks, AreStoredAndLoadedAgain) {
    FORMATTED_TEXT_BLOCK text;
    load(text, kPoem, 300, kJustifyRight);
    EXPECT_TRUE(text.SaveTextBlock());
    const uint16_t id = text.m_nTextBlockID;
    FORMATTED_TEXT_BLOCK again;
    EXPECT_TRUE(again.LoadFormattedTextBlock(id, kFontTextBlocks, ECOLOR_BLACK));
    EXPECT_EQ(again.lines(), text.lines());
    EXPECT_EQ(again.GetText(), text.GetText());
    EXPECT_FALSE(again.LoadFormattedTextBlock(99, kFontTextBlocks, ECOLOR_BLACK));

    text.ReplaceText(0, text.length(), nullptr, "", false);
    EXPECT_TRUE(text.SaveTextBlock());
    EXPECT_TRUE(again.LoadFormattedTextBlock(id, kFontTextBlocks, ECOLOR_BLACK));
    EXPECT_EQ(again.length(), 0);
    EXPECT_EQ(again.m_TextBlock.rawText, 0);
}

}  // namespace
