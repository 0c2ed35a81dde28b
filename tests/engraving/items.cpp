#include <gtest/gtest.h>

#include <string>

#include "engine/engraving/items/chord_tones.h"
#include "engine/engraving/items/fretboards.h"
#include "engine/graphics/bounds.h"
#include "engine/reports/cell.h"
#include "engine/reports/page.h"
#include "engine/score/baselines.h"
#include "engine/score/chords.h"
#include "engine/score/key.h"
#include "engine/score/lyrics.h"
#include "engine/store/details.h"
#include "engine/store/option_variables.h"
#include "support/score_picture.h"
#include "support/score_text.h"

namespace {

struct Drawn {
    explicit Drawn(const std::string& text) : score(text) {
        support::space_music();
        draw();
    }
    void draw() { support::draw_page(page, 1, 100, "items"); }
    const IMTRACKER& cell() const { return page.cells[0].cell; }
    const ENTREPORT& entry(int index) const { return page.cells[0].entries[index]; }
    template <class Report>
    ERECT item(int of_entry, int index = 0) const {
        return GetRectOVPU(entry(of_entry).attached.list<Report>()[index].bounds);
    }
    ERECT notes(int index) const { return GetRectOVPU(entry(index).bounds); }

    support::Score score;
    EPage page;
};

double centre(const ERECT& r) { return double(r.left + r.right) / 2; }

TEST(Articulations, StandAtTheHeadsInASpaceOrOutsideTheStaff) {
    const Drawn drawn("4/4 |\ntreble: 4g4. 4d5. 4a4> 4c5U |");
    const auto sign = [&](int entry) { return drawn.item<Articulation_Object>(entry); };
    EXPECT_LT(sign(0).top, drawn.notes(0).bottom);
    EXPECT_GT(sign(1).bottom, drawn.notes(1).top);
    EXPECT_NEAR(centre(sign(1)), centre(drawn.notes(1)), 2);
    EXPECT_LT(sign(2).top, drawn.cell().bottomLine);
    EXPECT_GT(sign(3).bottom, drawn.cell().topLine);
}

TEST(Lyrics, StandUnderTheirNotesOnLinesThatAddUp) {
    Drawn drawn("4/4 |\ntreble: 2g4 2d5 |\n  verse 1: streng- thened\n  verse 2: I am");
    const auto syllable = [&](int entry, int verse) { return drawn.item<Lyric_Object>(entry, verse); };
    EXPECT_NEAR(centre(syllable(1, 0)), centre(drawn.notes(1)), 3);
    EXPECT_NEAR(centre(syllable(1, 1)), centre(drawn.notes(1)), 3);
    EXPECT_LT(syllable(0, 0).right, syllable(1, 0).left);

    const ERECT first = syllable(1, 0), second = syllable(1, 1);
    BASELINES{.displacement = -30}.SaveLyricBaselinesRecord(kVerseTag, 0, 1, 2);
    BASELINES{.displacement = -5}.SaveLyricBaselinesRecord(kVerseTag, 1, 1, 2);
    LyricEntryInfo own;
    own.SetLyricJustify(kLyricLeft);
    own.SaveLyricEntryInfo(drawn.entry(1).entnum);
    drawn.draw();
    EXPECT_EQ(syllable(1, 0).top, first.top);
    EXPECT_EQ(syllable(1, 1).top, second.top - 35);
    EXPECT_NEAR(double(syllable(1, 1).left), double(syllable(1, 0).left), 2);
}

TEST(ChordSymbols, AreSpelledForKeyAndCapo) {
    const support::Score score("4/4 |\ntreble: 1r |");
    const struct {
        int sharps, degree, alteration, capo;
        const char* name;
    } cases[] = {
        {0, 0, 0, 2, "Bb"}, {0, 0, 0, 1, "B"},   {0, 0, 0, 62, "Bb"}, {0, 4, 0, 12, "G"},
        {4, 0, 1, 0, "F"},  {-1, 2, 1, 0, "Bb"}, {2, 2, 0, 0, "F#"},
    };
    for (const auto& c : cases) {
        ChordAssign chord;
        chord.set_root_degree(c.degree), chord.set_root_alteration(c.alteration);
        chord.SetUseLocalCapo(true), chord.SetLocalCapoFretNum(int16_t(c.capo));
        EXPECT_EQ(ChordLetterToChordLetterString(chord, false, true, EKeySig(linear_key(kMajor, c.sharps))),
                  c.name);
    }
}

TEST(ChordSymbols, StandAboveTheStaffWithoutTouching) {
    const Drawn drawn("2/4 |\ntreble: 8g4[F#m7/A] 8g4[Bbmaj7] 4d5[C] |");
    const auto symbol = [&](int entry) { return drawn.item<Chord_Object>(entry); };
    EXPECT_GT(symbol(0).bottom, drawn.cell().topLine);
    EXPECT_LT(symbol(0).right, symbol(1).left);
    EXPECT_LT(symbol(1).right, symbol(2).left);
    EXPECT_NEAR(centre(symbol(2)), centre(drawn.notes(2)), 6);
}

TEST(Fretboards, OfCharactersAreTheNearestThatTheDocumentHas) {
    const support::Score score("4/4 |\ntreble: 1r |");
    const struct {
        uint16_t suffix;
        uint8_t keys[8];
    } candidates[] = {{1, {60, 63, 67}}, {2, {60, 64, 67}}, {3, {60, 64, 67, 70}}};
    for (const auto& candidate : candidates) CreateDetail(1034, 60, 0, &candidate);
    EXPECT_EQ(GetFingerboardID({48, 0, {48, 55, 76}}, kFretboardByBass, EKeySig()), 2);
    EXPECT_EQ(GetFingerboardID({48, 0, {48, 52, 55, 58, 62}}, kFretboardByBass, EKeySig()), 3);
    EXPECT_EQ(GetFingerboardID({48, 0, {48, 52, 55}}, kFretboardOfExactChord, EKeySig()), -1);
}

}  // namespace
