#include <gmock/gmock.h>

#include "app/settings/fretboards/deleting.h"
#include "engine/records/tags.h"
#include "engine/score/chords/chord_keys.h"
#include "engine/score/chords/every_chord.h"
#include "engine/score/chords/fret_group.h"
#include "engine/score/chords/fret_style.h"
#include "engine/score/pitch/key.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"
#include "engine/utility/message_box.h"
#include "platform/windows/alerts.h"
#include "support/score_text.h"

namespace {

using testing::ElementsAre;

constexpr int kBoardOfA = 0, kBoardOfC = 3;

class Fretboards : public testing::Test {
protected:
    ~Fretboards() override { gDefFretStyleID = 1; }

    // Each of its diagrams has so many dots as its name has letters.
    static void add_group(uint16_t number, const std::string& name) {
        KCFretGroup group;
        group.SetName(name);
        for (int i = 0; i < KCFretGroup::kBoards; ++i)
            for (size_t dot = 1; dot <= name.size(); ++dot)
                group.board(i).AddFretCell(int(dot), 1, 0, kClosedMark);
        group.SaveFretGroup(number, -1);
    }
    static std::string groups(uint16_t number) {
        std::string all;
        KCFretGroup group;
        for (int16_t i = 0; group.LoadFretGroup(number, i, false); ++i)
            all += group.GetName() + std::to_string(group.board(11).cells.size()) + ' ';
        return all;
    }
    // Gives the three chords 0, 1 and 2 for something, and tells what they have later.
    template <class Set>
    static void number_chords(Set set) {
        change_every_chord([&, n = 0](ChordAssign& chord) mutable { set(chord, n++); });
    }
    template <class Get>
    static std::vector<int> of_chords(Get get) {
        std::vector<int> all;
        change_every_chord([&](ChordAssign& chord) { all.push_back(std::invoke(get, chord)); });
        return all;
    }

    const support::Score score_{"4/4 C |\ntreble: 4c5[C7] 4d5[D7] 2e5[E7]"};
};

TEST_F(Fretboards, ChordsAndTheDefaultFollowStylesThatGo) {
    for (const char* name : {"a", "b", "c", "b", "b"}) {
        KCFretStyle style;
        style.SetName(name);
        style.SaveFretStyle(true);
    }
    number_chords([](ChordAssign& chord, int n) { chord.fretStyle = uint16_t(1 + 2 * n); });
    KCFretStyle::StripDupAddedFretStyles(4);
    EXPECT_THAT(of_chords(&ChordAssign::fretStyle), ElementsAre(1, 3, 2));
    EXPECT_EQ(KCFretStyle::GetNextCmper(), 4);

    gDefFretStyleID = 3;
    const platform::AlertRecorder person({kNoButtonAnswer, kYesAnswer});
    EXPECT_FALSE(AskToDeleteFretStyle(1, 3));
    EXPECT_TRUE(AskToDeleteFretStyle(1, 3));
    EXPECT_THAT(of_chords(&ChordAssign::fretStyle), ElementsAre(2, 2, 1));
    EXPECT_EQ(KCFretStyle(gDefFretStyleID).GetName(), "c");
}

TEST_F(Fretboards, ADiagramIsStoredInPairsAndIsNoLongerThanItsRecords) {
    KCFretboard board, loaded;
    for (int string = 1; string <= 9; ++string) board.AddFretCell(string, 2, kThumb, kClosedMark);
    board.SaveFretboard(1, 0);
    board.cells.resize(3);
    board.AddFretBarre(5, 2, 1);
    board.SaveFretboard(1, 0);
    EXPECT_TRUE(loaded.LoadFretboard(1, 0) && loaded == board);
    DETAILBLOCK inci;
    LoadDetail(kFretboardTag, 1, 0, 2, &inci);
    EXPECT_THAT(inci.words, ElementsAre(0x1802, 0xA001, 0, 0, 0));
    LoadDetail(kFretboardTag, 1, 0, 3, &inci);
    EXPECT_THAT(inci.words, ElementsAre(1, 0x0205, 0, 0, 0));
    EXPECT_FALSE(ExistDetail(kFretboardTag, 1, 0, 4));

    const DETAILBLOCK boasting{{5000, 1, 0, 60000, 60000}};
    SaveDetail(kFretboardTag, 1, 0, 0, &boasting);
    loaded.LoadFretboard(1, 0);
    EXPECT_EQ(loaded.GetNumFrets(), 63);
    EXPECT_EQ(loaded.cells.size() + loaded.barres.size(), 6u);
}

TEST_F(Fretboards, ChordsFollowTheirGroups) {
    for (const char* name : {"a", "bb", "ccc"}) add_group(1, name);
    number_chords([](ChordAssign& chord, int n) { chord.SetFretGroupInci(int16_t(n)); });
    ChordAssign seventh;
    seventh.suffix = 1;

    KCFretGroup unread;
    unread.LoadFretGroup(1, 1, false);
    unread.SaveFretGroup();
    KCFretGroup::SwapIncidents(seventh, 0, 2);
    EXPECT_FALSE(KCFretGroup::DuplicateAll(seventh, 1));
    EXPECT_EQ(KCFretGroup::Duplicate(seventh, 0), 3);
    EXPECT_EQ(groups(1), "ccc3 bb2 a1 ccc copy3 ");
    EXPECT_THAT(of_chords(&ChordAssign::GetFretGroupInci), ElementsAre(2, 1, 0));
    EXPECT_FALSE(unread.SaveFretGroup(1, KCFretGroup::kMostGroups));

    EXPECT_TRUE(KCFretGroup::Delete(1, 1));
    EXPECT_EQ(groups(1), "ccc3 a1 ccc copy3 ");
    EXPECT_THAT(of_chords(&ChordAssign::GetFretGroupInci), ElementsAre(1, 0, 0));
    EXPECT_FALSE(ExistDetail(kFretboardTag, 1, 3 * 16 + 11));

    add_group(2, "a");
    KCFretGroup::AppendFretGroups(2, 1, true);
    EXPECT_EQ(groups(1) + "| " + groups(2), "| a1 ccc3 ccc copy3 ");
    EXPECT_THAT(of_chords(&ChordAssign::GetFretGroupInci), ElementsAre(0, 1, 1));
    EXPECT_THAT(of_chords(&ChordAssign::suffix), ElementsAre(2, 2, 2));

    add_group(kMajorFretGroups, "dddd");
    KCFretGroup::Copy(kMajorFretGroups, 2);
    EXPECT_EQ(groups(2), "dddd4 ");
}

TEST_F(Fretboards, ChordsSoundWhatTheyAreSetToPlay) {
    const CHSUFFIXPLAY thirteenth[] = {{{4, 7, 10, 14, 17, 21}}, {{24, 0, 3}}};
    SaveAllOthers(kSuffixPlaybackTag, 1, thirteenth, 2);
    KCFretGroup
        group;  // A major, the low E muted though it has a dot, the high one with a mark that is silent
    group.board(kBoardOfA).AddFretCell(6, 0, 0, kMutedMark);
    for (const int string : {6, 4, 3, 2}) group.board(kBoardOfA).AddFretCell(string, 2, 0, kClosedMark);
    group.board(kBoardOfA).AddFretCell(5, 0, 0, kOpenMark);
    group.board(kBoardOfA).AddFretCell(1, 1, 0, kCustomMark);
    group.SaveFretGroup(kMajorFretGroups, 0);

    const struct {
        int sharps, degree, suffix, root_flags, bass_flags, capo;
        std::vector<int16_t> keys;
    } cases[] = {
        {0, 0, 0, kNewChord, 0, 0, {60, 64, 67}},
        {2, 2, 2, kNewChord | kChordRootLowercase, 0, 0, {66, 69, 73}},
        {0, 0, 0, kChordPlaysSuffix, kChordPlaysBass, 0, {64, 67}},
        {0, 4, 0, kChordPlaysRoot, kChordPlaysBass | kChordShowsBass, 0, {67, 36}},
        {0, 0, 1, kNewChord, 0, 0, {60, 64, 67, 70, 74, 77, 81, 84}},
        {3, 0, 0, kChordPlaysFretboard, 0, 0, {45, 52, 57, 61}},
        {0, 0, 0, kChordPlaysFretboard, 0, 3, {48, 55, 60, 64}},
    };
    for (const auto& c : cases) {
        ChordAssign chord;
        chord.rootWord = uint16_t(c.root_flags), chord.bassWord = uint16_t(c.bass_flags);
        chord.set_root_degree(c.degree);
        chord.suffix = uint16_t(c.suffix);
        chord.SetUseLocalCapo(c.capo), chord.SetLocalCapoFretNum(int16_t(c.capo));
        EXPECT_EQ(chordcalc(chord, EKeySig(linear_key(kMajor, c.sharps))).keys, c.keys) << &c - cases;
    }
    EXPECT_EQ(KCFretGroup::GetFretboardIndex(ChordAssign(), EKeySig()), kBoardOfC);
}

}  // namespace
