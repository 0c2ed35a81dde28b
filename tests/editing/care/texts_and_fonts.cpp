#include <gmock/gmock.h>
#include <iconv.h>

#include <cstring>

#include "app/dialogs/answers.h"
#include "app/dialogs/items/items.h"
#include "app/editing/care/font_changes.h"
#include "app/editing/care/re_encoding.h"
#include "engine/files/asks.h"
#include "engine/files/document_reader.h"
#include "engine/files/document_saving.h"
#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/records/tags.h"
#include "engine/records/text_kinds.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/marks/chords.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/store/caret_commands.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/store/undo/undo_commands.h"
#include "engine/text/caret_text.h"
#include "engine/text/file_info.h"
#include "engine/text/syllables.h"
#include "engine/utility/files/file_object.h"
#include "engine/utility/scoped_value.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "platform/windows/menus.h"
#include "support/program.h"
#include "support/records.h"
#include "support/support.h"

namespace {

using platform::command;

// A text as it is read, with "{Family size}" before each change of them when `with_fonts`.
std::string read_text(int16_t kind, uint16_t number, bool with_fonts = false) {
    std::string text, last;
    for (CaretTextReader piece(get_text(kind, number), {.font = GetDefaultSyllFont(kind)}); piece.next();) {
        if (piece.characters.empty()) continue;
        const ORVENAFONT& font = piece.style.font;
        const std::string looks = "{" + GetOrvenaFontName(font.id) + " " + std::to_string(font.size) + "}";
        if (with_fonts && looks != last) text += last = looks;
        text += FromDocumentText(piece.characters, font.id);
    }
    return text;
}

void store_verse(uint16_t number, const std::string& commands, std::string_view typed) {
    const int16_t font = OrvenaFonts[kFontVerses].id;
    put_text(kVerseText, number, commands + MakeCaretText(StoreTypedText(typed, font).runs, font));
}

void picture_of_dialog(EDLG dialog, const std::string& name) {
    platform::run_waiting();
    dialog.form()->picture().save(support::picture_path(name));
}

class DocumentCare : public testing::Test {
protected:
    DocumentCare() { program.choose(command("NewD")); }
    support::Program program;
};

// ---- Fonts

TEST_F(DocumentCare, SwappedAndScaledTextsKeepTheirLetters) {
    const ORVENAFONT serif{DefaultFont_Serif(), 10, 0}, sans{DefaultFont_SansSerif(), 300, 0};
    constexpr ORVENAFONT kName{1, 0, 0}, kNameAndSize{1, 1, 0}, kSize{0, 1, 0};
    const struct {
        std::function<void()> change;
        const char* verse;
    } kSteps[] = {
        {[&] {
             SwapFont({serif, kNameAndSize}, {sans, kName}, true);
         },
         "{Liberation Serif 12}Oh {Liberation Sans 10}my Ночь"},
        {[&] {
             ScaleFont({sans, kNameAndSize}, true, 150, 100);
         },
         "{Liberation Serif 12}Oh {Liberation Sans 15}my Ночь"},
        {[&] {
             SwapFont({serif, kName}, {sans, kName}, true);
         },
         "{Liberation Sans 12}Oh {Liberation Sans 15}my Ночь"},
        {[&] { ScaleFont({}, true, 1, 100); }, "{Liberation Sans 1}Oh my Ночь"},
        {[&] {
             SwapFont({}, {sans, kSize}, true);
         },
         "{Liberation Sans 255}Oh my Ночь"},
    };
    store_verse(1, "Oh ^size(10)", "my Ночь");
    for (const auto& step : kSteps) {
        step.change();
        EXPECT_EQ(read_text(kVerseText, 1, true), step.verse);
    }
}

TEST_F(DocumentCare, AFontWhoseNumberDoesNotFitLeavesTheOldOne) {
    SetOrvenaFontInfo(300, "Liberation Mono", {});
    ARTICULATION sign;
    sign.SetOrvenaFontMain({DefaultFont_Serif(), 12, 0});
    sign.SaveArticulation(90);
    ReplaceOrvenaFont(DefaultFont_Serif(), 300);
    EXPECT_EQ(OrvenaFonts[kFontVerses].id, 300);
    EXPECT_EQ(ARTICULATION(90).GetOrvenaFontMain().id, DefaultFont_Serif());
    EXPECT_FALSE(DeleteOrvenaFont(DefaultFont_Serif()));
}

TEST_F(DocumentCare, LettersOfASuffixKeepTheirGapsInAnotherFont) {
    constexpr ORVENAFONT kName{1, 0, 0};
    const ORVENAFONT serif{DefaultFont_Serif(), 12, 0}, sans{DefaultFont_SansSerif(), 12, 0};
    CHSUFFIX letter;
    letter.SetOrvenaFont(serif);
    letter.character = 'm', letter.SaveChordSuffix(90, 0);
    letter.character = '7', letter.horz = 40, letter.SaveChordSuffix(90, 1);
    SwapFont({serif, kName}, {sans, kName}, true);
    EXPECT_GT(CHSUFFIX(90, 1, true).horz, 40);
    EXPECT_EQ(CHSUFFIX(90, 0, true).horz, 0);
    SwapFont({sans, kName}, {serif, kName}, true);
    EXPECT_EQ(CHSUFFIX(90, 1, true).horz, 40);
}

TEST_F(DocumentCare, OnlyMissingSizesAreFilledIn) {
    OrvenaFonts[kFontTuplets].size = OrvenaFonts[kFontVerses].size = 0;
    OrvenaFonts[kFontChords].size = 9;
    FillMissingFontSizes();
    EXPECT_EQ(OrvenaFonts[kFontTuplets].size, 24);
    EXPECT_EQ(OrvenaFonts[kFontVerses].size, 12);
    EXPECT_EQ(OrvenaFonts[kFontChords].size, 9);
}

TEST_F(DocumentCare, ScalingRefusesZeroPercentSpreadsSuffixesAndIsOneStep) {
    CHSUFFIX seven;
    seven.horz = 40;
    seven.SaveChordSuffix(90, 0);
    const std::string before = support::all_records();
    DialogScripts scripts({[](EDLG dialog) {
        SetDlgItemText(dialog, 9, "0"), press(dialog, 1);
        SetDlgItemText(dialog, 9, "150"), press(dialog, 1);
    }});
    program.choose(command("DCSc"));
    EXPECT_EQ(OrvenaFonts[kFontMusic].size, 36);
    EXPECT_EQ(CHSUFFIX(90, 0, true).horz, 60);
    EXPECT_TRUE(TamsorUndo());
    EXPECT_EQ(OrvenaFonts[kFontMusic].size, 24);
    EXPECT_TRUE(support::all_records() == before);
}

TEST_F(DocumentCare, TheCheckAsksOnceForEachMissingFamily) {
    const auto pick_mono = [](EDLG) {
        platform::robot::type(U"Liberation Mo");
        platform::robot::press_key(platform::kReturnKey);
    };
    DialogScripts scripts({pick_mono, [](EDLG dialog) { press(dialog, 2); }});
    {
        const platform::AlertRecorder told;
        program.choose(command("DCCh"));
        EXPECT_EQ(told.alerts.size(), 1u) << "a word that nothing is missing";
    }
    EXPECT_THAT(scripts.opened, testing::IsEmpty());

    SetOrvenaFontInfo(20, "Left Alone", {});
    SetOrvenaFontInfo(21, "Left Alone", {.character_set = kMacCharacterSets | 7});
    SetOrvenaFontInfo(400, "Long Gone", {});
    OrvenaFonts[kFontVerses].id = 400;
    store_verse(1, "^font(Long Gone)", "Oh Ночь");
    program.choose(command("DCCh"));
    EXPECT_EQ(scripts.opened.size(), 2u);
    EXPECT_EQ(read_text(kVerseText, 1, true), "{Liberation Mono 12}Oh Ночь");
    EXPECT_EQ(MatchOrvenaFontName("Long Gone", 0), -1);
    EXPECT_TRUE(ExistOrvenaFont(20) && ExistOrvenaFont(21));
}

// ---- Texts from Windows

std::string as_iconv_reads(std::string bytes) {
    std::string text(3 * bytes.size(), 0);
    char *in = bytes.data(), *out = text.data();
    size_t left = bytes.size(), room = text.size();
    const iconv_t converter = iconv_open("UTF-8", "CP1252");
    EXPECT_NE(iconv(converter, &in, &left, &out, &room), size_t(-1));
    iconv_close(converter);
    return text.substr(0, text.size() - room);
}

void mark_as(TEXT_ENCODING encoding) {
    OrvenaFileHeader header;
    header.GetOrvenaFileHeader();
    header.SetTextEncoding(encoding);
    header.SaveOrvenaFileHeader();
}

TEST_F(DocumentCare, ADocumentFromWindowsReadsAsItDidThereHoweverOftenItIsOpened) {
    std::string letters;
    for (int code = 0x80; code <= 0xFF; ++code)
        if (!std::strchr("\x81\x8D\x8F\x90\x9D", code)) letters += char(code);
    const std::string common =
        "Gr\xFC\xDF"
        "e \x80 \xE0 l\x92\xE9t\xE9";
    constexpr int16_t kWindows = 30;
    SetOrvenaFontInfo(kWindows, "Liberation Sans", {.character_set = kWindowsCharacterSets});
    OrvenaFonts[kFontVerses].id = kWindows;
    put_text(kVerseText, 1, letters + "^size(14)" + common + "^font(Font0)\xCF\xFC");
    put_text(kBlockText, 90, "^font(Liberation Sans,8192)" + common + "^font(Liberation Serif)" + letters);
    put_text(kFileInfoText, 1, letters);
    for (const int16_t number : {1, 2}) {
        TextRepeatDef sign;
        sign.fontID = kWindows;
        sign.SaveTextRepeatDef(number);
        TextRepeatDef::SaveText(number, number == 1 ? common
                                                    : "\x8A"
                                                      "ostakovi");
    }
    CHSUFFIX degree;
    degree.character = 0xF8, degree.font = kWindows;
    degree.SaveChordSuffix(90, 0);
    STAFFSTYLE style;
    style.SetStyleName("\xC4 \xDE");
    style.SaveStaffStyle(1);
    EGraphicsPath path;
    path.Append_st_startobject(0, 0), path.Append_st_setfont({kWindows, 12, 0}),
        path.Append_st_drawchar(0xE9);
    path.Append_End();
    path.SaveShape(90);
    mark_as(kWindowsEncoding);
    PackGlobals();

    const std::string before = support::all_records();
    EXPECT_EQ(PreflightEncodeText(), kTextsChange);
    EXPECT_TRUE(support::all_records() == before);

    ORVENAFILE file(program.home() / "Windows.ttm");
    for (int opened = 0; opened < 3; ++opened) {
        ASSERT_EQ(SaveMusicFile(file), 0);
        program.choose(command("NewE"));
        EFILE_TYPE kind;
        ASSERT_EQ(ReadMusicFile(file, kind, false), 0);
        EXPECT_EQ(read_text(kVerseText, 1), as_iconv_reads(letters + common) + "\uF0CF\uF0FC");
        EXPECT_EQ(read_text(kBlockText, 90), as_iconv_reads(common + letters));
        EXPECT_EQ(GetFileInfoString(kCaretTitle), as_iconv_reads(letters));
        EXPECT_EQ(FromDocumentText(TextRepeatDef::LoadText(1), TextRepeatDef(1).fontID),
                  as_iconv_reads(common));
        EXPECT_EQ(FromDocumentText(TextRepeatDef::LoadText(2), TextRepeatDef(2).fontID), "Šostakovi");
        const CHSUFFIX suffix(90, 0, true);
        EXPECT_EQ(CharacterSetOf(suffix.GetOrvenaFont().id).to_unicode(suffix.character), u'ø');
        EXPECT_EQ(FromDocumentText(STAFFSTYLE(1).styleName), "Ä ?");
        path.LoadShape(90);
        EXPECT_EQ(CharacterSetOf(int16_t(path.GetPathData(1)->whole))
                      .to_unicode(uint16_t(path.GetPathData(2)->whole)),
                  u'é');
        EXPECT_EQ(&CharacterSetOf(OrvenaFonts[kFontVerses].id), &CharacterSet::of(kMacCharacterSets));
    }
}

TEST_F(DocumentCare, TheCommandAsksBeforeItConvertsTextOfTheMacAndCanShowItsCounts) {
    put_text(kVerseText, 1, "\xE9");
    {
        platform::AlertRecorder alerts({2});
        program.choose(command("DCEn"));
        EXPECT_EQ(get_text(kVerseText, 1), "\xE9");
    }
    mark_as(kWindowsEncoding);
    const StValue counts(gCharEncode_ShowStatusDialog, true);
    DialogScripts scripts(
        {[](EDLG dialog) { picture_of_dialog(dialog, "converted-texts"), press(dialog, 1); },
         [](EDLG dialog) { picture_of_dialog(dialog, "font-encodings"), press(dialog, 1); }});
    program.choose(command("DCEn"));
    EXPECT_EQ(read_text(kVerseText, 1), "é");
    EXPECT_TRUE(TamsorUndo());
    EXPECT_EQ(get_text(kVerseText, 1), "\xE9");
    DoCharEncodeOptionsDialog();
    EXPECT_THAT(scripts.opened, testing::ElementsAre(15000, 29651));
}

}  // namespace
