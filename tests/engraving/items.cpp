#include <gtest/gtest.h>

#include <string>

#include "drawn_score.h"
#include "engine/engraving/items/articulations.h"
#include "engine/engraving/items/chord_tones.h"
#include "engine/engraving/items/fretboards.h"
#include "engine/engraving/notes/entry_details.h"
#include "engine/reports/find_entries.h"
#include "engine/reports/frame_hits.h"
#include "engine/score/chords/chord_keys.h"
#include "engine/score/frames/frame.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/marks/baselines.h"
#include "engine/score/marks/chords.h"
#include "engine/score/marks/lyrics.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/details.h"

namespace {

TEST(FrameHits, AreTheEntryAtAPlaceOrTheNextOneToTheRight) {
    const DrawnScore drawn("4/4\ntreble: 4c5 4d5 2e5 {4f4 4g4}");
    TGRAF frame;
    frame.fetch_GHFRAME(1, 1, 0);
    for (int16_t i = 0; i < frame.CountEntries(); ++i) {
        TENTRY& entry = *frame.entry(i);
        entry.hpos = to_ovpu(FindEntryReport(1, 1, entry.entnum)->bounds.left);
        entry.stemReversalLine = drawn.cell().topLine - 2 * kStaffSpace;
    }
    const support::Drawing window(1, 1);
    const struct {
        int16_t beside;
        OVPU x, y;
        int16_t entry;
        bool exact;
    } cases[] = {
        {1, 10, 0, 1, true},   {1, -20, 0, 1, false}, {2, 10, -12, 2, true},
        {2, 10, -84, 3, true}, {4, 10, 0, 4, true},   {4, 60, 0, -1, false},
    };
    for (const auto& c : cases)
        for (const bool use_reports : {false, true}) {
            const FrameHit hit = HitTestTGF(
                frame, page_to_device({frame.entry(c.beside)->hpos + c.x, drawn.cell().topLine + c.y}),
                use_reports);
            EXPECT_EQ(std::pair(hit.entry, hit.exact), std::pair(c.entry, c.exact))
                << &c - cases << use_reports;
        }
}

TEST(Articulations, StandAtTheHeadsInASpaceOrOutsideTheStaff) {
    const DrawnScore drawn("4/4 |\ntreble: 4g4. 4d5. 4a4> 4c5U |");
    const auto sign = [&](int entry) { return drawn.item<Articulation_Object>(entry); };
    EXPECT_LT(sign(0).top, drawn.notes(0).bottom);
    EXPECT_GT(sign(1).bottom, drawn.notes(1).top);
    EXPECT_NEAR(centre(sign(1)), centre(drawn.notes(1)), 2);
    EXPECT_LT(sign(2).top, drawn.cell().bottomLine);
    EXPECT_GT(sign(3).bottom, drawn.cell().topLine);
}

TEST(Articulations, OfOneNoteKeepApartUnlessTheyAreMoved) {
    DrawnScore drawn("4/4\ntreble: 4g5>. 4f4.> 4b4-> 4c5U.>");
    for (const ENTREPORT& entry : drawn.measure(1).entries) {
        const auto& marks = entry.attached.list<Articulation_Object>();
        for (const Articulation_Object& a : marks)
            for (const Articulation_Object& b : marks)
                EXPECT_TRUE(a.item == b.item || a.bounds.bottom > b.bounds.top ||
                            b.bounds.bottom > a.bounds.top)
                    << entry.entnum;
    }
    const auto dot = [&] { return drawn.item<Articulation_Object>(0, 0); };
    const auto accent = [&] { return drawn.item<Articulation_Object>(0, 1); };
    EXPECT_GT(accent().bottom, dot().top) << "the dot is next to the note";

    const int32_t entry = drawn.entry(0).entnum;
    ArticAssign moved(entry, 0);
    moved.vertOffset += 2;
    moved.SaveArticAssign(entry, 0);
    drawn.draw();
    EXPECT_LT(accent().bottom, dot().top);
}

TEST(Articulations, LeaveTheLinesOfAnyStaffAwayFromItsMiddle) {
    const support::Score score("4/4 |\ntreble: 1r |");
    STAFFSPEC staff(1);
    staff.SetCustomStaffLines(7u << 12);  // the three in the middle
    staff.SaveStaffSpec(1);
    ARTICULATION mark;
    mark.shapeFlags = kArticulationInSpace;
    constexpr int kPlaces[][2] = {{-24, -12}, {-48, -36}, {-50, -60}, {-72, -84}, {-90, -90}};
    for (const auto& [wanted, place] : kPlaces) {
        ItemAnchor anchor;
        anchor.staff = anchor.measure = 1, anchor.low = OVPU(wanted);
        EXPECT_EQ(ComputeArticulationPosition(mark, {}, anchor).at.y, OVPU(place)) << wanted;
    }
}

TEST(Lyrics, StandUnderTheirNotesOnLinesThatAddUp) {
    DrawnScore drawn("4/4 |\ntreble: 2g4 2d5 |\n  verse 1: streng- thened\n  verse 2: I am");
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
    const DrawnScore drawn("2/4 |\ntreble: 8g4[F#m7/A] 8g4[Bbmaj7] 4d5[C] |");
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
