#include <gmock/gmock.h>

#include "app/dialogs/display.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/list_boxes.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/records/text_kinds.h"
#include "engine/score/marks/chords.h"
#include "engine/score/measures/measure.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/store/undo/edits.h"
#include "engine/text/styled_text.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/windows/alerts.h"
#include "support/support.h"
#include "tools/region_test.h"

using platform::command;
using testing::EndsWith;
using Script = DialogScripts::Script;

namespace {

constexpr int16_t kOK = 1, kCancel = 2;
constexpr int16_t kLyricButton = 7, kNotationButton = 15, kChordButton = 19, kMusicButton = 28;

class DefaultFonts : public RegionTest {
protected:
    DefaultFonts() {
        write(
            "4/4 | | |\ntreble: 4g4[Am7] 4a4 4b4 4c5 | 1g4[Bb] | 1a4\n  verse 1: won- der- ful- ly strange\n"
            "bass: 1g2 | 1c3 | 1d3");
        Edit edit(0);
        SetupTamsorFonts();
        PackGlobals();
        edit.end();
    }
};

Script choose_font(int16_t button, int16_t end = kOK) {
    return [=](EDLG dialog) {
        press(dialog, button);
        dialog.form()->picture().save(support::picture_path("dialog-of-default-fonts"));
        press(dialog, end);
    };
}
// An empty name: the present font. Of two rows with one name the upper is the music font.
Script take(const std::string& name, int size) {
    return [=](EDLG dialog) {
        constexpr int16_t kFonts = 3, kSize = 4;
        for (int row = GetListBoxCount(dialog, kFonts); !name.empty() && row-- > 0;)
            if (GetListBoxString(dialog, kFonts, row) == name) SetListBoxSelection(dialog, kFonts, row);
        SetDlgItemText(dialog, kSize, std::to_string(size));
        press(dialog, kOK);
    };
}

}  // namespace

TEST_F(DefaultFonts, ThePresentOneChangesNothing) {
    for (const int16_t button : {kMusicButton, kNotationButton})
        EXPECT_EQ(choose(command("DMuF"), {choose_font(button), take("", 24)}), "");
}

TEST_F(DefaultFonts, NotesGoBackToTheMusicFont) {
    choose(command("DMuF"), {choose_font(kNotationButton), take("Liberation Sans", 24)});
    EXPECT_NE(OrvenaFonts[kFontNoteheads].id, kMusicFontID);
    choose(command("DMuF"), {choose_font(kNotationButton), take(GetOrvenaFontName(kMusicFontID), 24)});
    EXPECT_EQ(OrvenaFonts[kFontNoteheads].id, kMusicFontID);
    EXPECT_NE(OrvenaFonts[kFontTuplets].id, kMusicFontID);
}

TEST_F(DefaultFonts, CancelTakesANewMusicFontBack) {
    const platform::AlertRecorder unknown_shapes;
    const std::string name = GetOrvenaFontName(kMusicFontID);
    const auto fonts = OrvenaFonts;
    EXPECT_EQ(choose(command("DMuF"), {choose_font(kMusicButton, kCancel), take("Liberation Serif", 30)}),
              "");
    EXPECT_EQ(unknown_shapes.alerts.size(), 1u);
    EXPECT_EQ(GetOrvenaFontName(kMusicFontID), name);
    EXPECT_TRUE(OrvenaFonts == fonts);

    choose(command("DMuF"), {choose_font(kMusicButton), take("Liberation Serif", 30)});
    EXPECT_EQ(GetOrvenaFontName(kMusicFontID), "Liberation Serif");
    EXPECT_EQ(OrvenaFonts[kFontNoteheads].size, 30);
}

TEST_F(DefaultFonts, LyricsAndChordsFollow) {
    const int16_t width = MSPEC(1).width, empty_width = MSPEC(4).width;
    EXPECT_THAT(choose(command("DMuF"), {choose_font(kLyricButton), take("", 30)}),
                EndsWith("Default Fonts"));
    EXPECT_GT(MSPEC(1).width, width);
    EXPECT_EQ(MSPEC(4).width, empty_width);
    EXPECT_EQ(OrvenaFonts[kFontSections].size, 30);
    STYLED_TEXT_STREAM verse;
    TEXTSTYLE style;
    verse.LoadText(get_text(kVerseText, 1));
    EXPECT_TRUE(verse.FindStyle(0, style) && style.font.size == 30);

    CHSUFFIX before, after;
    uint16_t suffix = 0;
    int16_t inci = 0;
    ASSERT_TRUE(CHSUFFIX::SweepChordSuffix(suffix, inci));
    before.LoadChordSuffix(suffix);
    const int16_t alterations = OrvenaFonts[kFontChordAlterations].size;
    choose(command("DMuF"), {choose_font(kChordButton), take("", 24)});
    after.LoadChordSuffix(suffix);
    EXPECT_EQ(after.GetOrvenaFont().size, 24);
    EXPECT_EQ(after.horz, 2 * before.horz);
    EXPECT_EQ(OrvenaFonts[kFontChordAlterations].size, 2 * alterations);
}
