#include "engine/score/chords/fret_presets.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <set>

#include "engine/records/tags.h"
#include "engine/score/chords/fret_group.h"
#include "engine/score/marks/chords.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/details.h"
#include "engine/utility/scoped_value.h"
#include "support/score_text.h"

namespace {

using Tones = std::set<int>;

class FretPresets : public testing::Test {
protected:
    Tones tones_of(const KCFretboard& board, int above) const {
        Tones tones;
        for (const int key : board.GetMIDINotes(guitar_, 0)) tones.insert((key - above + 24) % 12);
        return tones;
    }

    // Answers how many shifts there are.
    int expect_shifts_sound_alike(const KCFretboard& board) const {
        int possible = 0;
        for (int shift = -11; shift <= 11; ++shift) {
            KCFretboard moved = board;
            const bool shifted = moved.ShiftBoard(shift, guitar_);
            possible += shifted;
            EXPECT_EQ(tones_of(moved, shifted ? shift : 0), tones_of(board, 0)) << "by " << shift;
        }
        return possible;
    }

    const support::Score score_{"4/4 C\ntreble: 1c5"};
    const KCFretInst guitar_;
};

TEST_F(FretPresets, SoundTheirChordsAndCanBeHeld) {
    const Tones kinds[kPresetKinds] = {{0, 4, 7},     {0, 3, 7},        {0, 4, 8},     {0, 4, 7, 10},
                                       {0, 4, 7, 11}, {0, 3, 7, 10},    {0, 3, 6, 9},  {0, 4, 8, 10},
                                       {0, 4, 7, 9},  {0, 2, 4, 7, 10}, {0, 5, 7},     {0, 5, 7, 10},
                                       {0, 3, 7, 9},  {0, 2, 4, 7},     {0, 3, 6, 10}, {0, 3, 4, 10}};
    constexpr int kAddedSecond = 13, kA = 9;
    for (int kind = 0; kind < kPresetKinds; ++kind)
        for (int root = 0; root < 12; ++root) {
            SCOPED_TRACE(testing::Message() << "kind " << kind << ", root " << root);
            KCFretboard board;
            CreateBoard(board, {kind, root});
            Tones sounding = tones_of(board, kA + root);
            if (kinds[kind].contains(7)) sounding.insert(7);
            if (kind == kAddedSecond) sounding.insert(4);
            EXPECT_EQ(sounding, kinds[kind]);
            EXPECT_EQ(board.GetMIDINotes(guitar_, 0).at(0) % 12, (kA + root) % 12);

            const auto needs_a_finger = [&](KCFretCell cell) {
                return cell.row() > 0 && std::ranges::none_of(board.barres, [&](KCFretBarre barre) {
                           return barre.row + 1 == cell.row() && barre.first_string() <= cell.string() &&
                                  cell.string() <= barre.last_string();
                       });
            };
            EXPECT_LE(std::ranges::count_if(board.cells, needs_a_finger) + std::ssize(board.barres), 4);
            EXPECT_EQ(expect_shifts_sound_alike(board) == 0,
                      board.GetFretOffsets(6).open > 0 && board.GetFretOffsets(6).below == 0);

            KCFretboard marked_below = board;
            for (KCFretCell& cell : marked_below.cells)
                if (cell.row() == 0) cell.set_row(board.GetNumFrets() + 1);
            EXPECT_EQ(tones_of(marked_below, 0), tones_of(board, 0));
            expect_shifts_sound_alike(marked_below);
        }
}

TEST_F(FretPresets, GripsOfAnotherHandAreKeptSoundAndShift) {
    // One program, by its newer name and its older one.
    FILE* chart = ::popen("chordpro -d 2>/dev/null || chordii -d", "r");
    int count = 0;
    for (char line[200]; std::fgets(line, sizeof line, chart);) {
        int first;
        char frets[6];
        const char* grip = std::strstr(line, "base-fret");
        if (!grip || std::sscanf(grip, "base-fret %d frets %c %c %c %c %c %c", &first, frets, frets + 1,
                                 frets + 2, frets + 3, frets + 4, frets + 5) != 7)
            continue;
        SCOPED_TRACE(line);
        ++count;
        KCFretboard board, loaded;
        board.SetNumFrets(5);
        board.fretNumber = uint16_t(first);
        set_bits(board.flags, kFretboardUpTheNeck, first > 1);
        std::vector<int16_t> keys;
        for (int16_t string = 6; string > 0; --string) {
            const int row = frets[6 - string] - '0';
            const bool muted = row < 0 || row > 9;
            board.SetNumFrets(std::max(board.GetNumFrets(), muted ? 0 : row));
            board.AddFretCell(string, muted ? 0 : row, 0, muted ? kMutedMark : row ? kClosedMark : kOpenMark);
            if (!muted) keys.push_back(int16_t(guitar_.GetStringPitch(string) + (row ? first - 1 + row : 0)));
        }
        board.SaveFretboard(1, 0);
        loaded.LoadFretboard(1, 0);
        EXPECT_EQ(loaded.GetMIDINotes(guitar_, 0), keys);
        expect_shifts_sound_alike(loaded);
    }
    ::pclose(chart);
    EXPECT_GT(count, 300);
}

TEST_F(FretPresets, OneLockedGripFillsItsGroup) {
    constexpr int kE = 7, kF = 8;
    KCFretGroup group;
    CreateBoard(group.board(kE), {0, kE});
    group.SetLockFretboard(true, kE);
    group.GenerateFretBoards();
    for (int root = 0; root < 12; ++root) {
        EXPECT_EQ(tones_of(group.board(root), 9 + root), (Tones{0, 4, 7})) << root;
        EXPECT_EQ(group.GetLockFretboard(root), root == kE);
    }
    KCFretboard barred;
    CreateBoard(barred, {0, kF});
    EXPECT_EQ(group.board(kF), barred);
    group.ClearAllFretboards();
    EXPECT_TRUE(group.board(0) == KCFretboard() && !group.board(kE).cells.empty());
}

TEST_F(FretPresets, TheLibraryNamesTheCharactersOfTheFont) {
    // By roots from C, as documents have them.
    constexpr int kCharacters[12][kPresetKinds] = {
        {99, 67, 141, 130, 60, 44, 178, 248, 122, 189, 193, 218, 90, 243, 216, 149},
        {118, 86, 195, 215, 62, 46, 179, 249, 120, 197, 170, 219, 88, 244, 133, 154},
        {100, 68, 182, 235, 75, 107, 251, 240, 115, 167, 163, 220, 83, 234, 147, 146},
        {114, 82, 168, 229, 79, 111, 191, 175, 17, 19, 162, 221, 20, 18, 143, 131},
        {101, 69, 142, 228, 73, 105, 148, 233, 106, 198, 176, 222, 74, 239, 145, 144},
        {102, 70, 196, 236, 76, 108, 194, 241, 109, 181, 164, 223, 77, 247, 205, 155},
        {116, 84, 160, 230, 80, 112, 185, 184, 93, 212, 166, 224, 125, 213, 152, 151},
        {103, 71, 169, 237, 58, 59, 201, 242, 39, 190, 165, 161, 34, 174, 132, 153},
        {121, 89, 180, 231, 123, 91, 210, 211, 92, 199, 187, 225, 124, 200, 156, 134},
        {97, 65, 140, 129, 72, 104, 250, 238, 113, 207, 188, 226, 81, 206, 203, 136},
        {119, 87, 183, 227, 85, 117, 159, 232, 138, 139, 208, 209, 128, 204, 137, 135},
        {98, 66, 186, 245, 63, 47, 214, 192, 110, 150, 173, 177, 78, 246, 158, 157},
    };
    MakeOrvenaGuitarRecords();
    const StValue<ORVENAFONT> other(OrvenaFonts[kFontFretboards], {3, 20, kFontBold});
    MakeOrvenaGuitarRecords();
    for (int root = 0; root < 12; ++root) {
        EXPECT_EQ(CountDetailIncis(kFretboardChoicesTag, uint16_t(60 + root), 0), kPresetKinds);
        for (int kind = 0; kind < kPresetKinds; ++kind) {
            const CHSUFFIX suffix(uint16_t(16 * root + kind + 1), 0, false);
            EXPECT_EQ(suffix.character, kCharacters[root][kind]);
            EXPECT_EQ(suffix.GetOrvenaFont(), (ORVENAFONT{3, 20, 0}));
            EXPECT_EQ(GetMarbethGroup(suffix.character), kind);
        }
    }
    CROSSCHORD last;
    LoadDetail(kFretboardChoicesTag, 71, 0, 15, &last);
    EXPECT_EQ(last.suffix, 192);
    EXPECT_THAT(last.keys, testing::ElementsAre(62, 63, 65, 69, 71, 0, 0, 0));
}

}  // namespace
