#include "engine/score/chords/fret_presets.h"

#include <algorithm>
#include <string_view>

#include "engine/score/asks.h"
#include "engine/score/chords/fret_group.h"
#include "engine/score/marks/chords.h"
#include "engine/utility/texts/texts.h"
#include "texts/10245-fretted-instruments.h"

namespace {

// clang-format off
constexpr uint8_t marbethCharMap[kPresetKinds][KCFretGroup::kBoards] = {
    { 97, 119,  98,  99, 118, 100, 114, 101, 102, 116, 103, 121},
    { 65,  87,  66,  67,  86,  68,  82,  69,  70,  84,  71,  89},
    {140, 183, 186, 141, 195, 182, 168, 142, 196, 160, 169, 180},
    {129, 227, 245, 130, 215, 235, 229, 228, 236, 230, 237, 231},
    { 72,  85,  63,  60,  62,  75,  79,  73,  76,  80,  58, 123},
    {104, 117,  47,  44,  46, 107, 111, 105, 108, 112,  59,  91},
    {250, 159, 214, 178, 179, 251, 191, 148, 194, 185, 201, 210},
    {238, 232, 192, 248, 249, 240, 175, 233, 241, 184, 242, 211},
    {113, 138, 110, 122, 120, 115,  17, 106, 109,  93,  39,  92},
    {207, 139, 150, 189, 197, 167,  19, 198, 181, 212, 190, 199},
    {188, 208, 173, 193, 170, 163, 162, 176, 164, 166, 165, 187},
    {226, 209, 177, 218, 219, 220, 221, 222, 223, 224, 161, 225},
    { 81, 128,  78,  90,  88,  83,  20,  74,  77, 125,  34, 124},
    {206, 204, 246, 243, 244, 234,  18, 239, 247, 213, 174, 200},
    {203, 137, 158, 216, 133, 147, 143, 145, 205, 152, 132, 156},
    {136, 135, 157, 149, 154, 146, 131, 144, 155, 151, 153, 134},
};

// The strings from the lowest on: a row, o open, x muted, - nothing. Then maybe a barre, b with its strings and
// its row, and maybe fr with the first fret.
constexpr std::string_view kPresetGrips[kPresetKinds][KCFretGroup::kBoards] = {
    {   // major
        "- o 2 2 2 o",            "- 1 3 3 3 1 b1-5/0",     "- 2 4 4 4 2 b1-5/1",     "- 3 2 o 1 o",
        "- 1 3 3 3 1 b1-5/0 fr4", "- - o 2 3 2",            "- - 1 3 4 3",            "o 2 2 1 o o",
        "1 3 3 2 1 1 b1-6/0",     "2 4 4 3 2 2 b1-6/1",     "3 2 o o o 3",            "1 3 3 2 1 1 b1-6/0 fr4",
    },
    {   // minor
        "- o 2 2 1 o",            "- 1 3 3 2 1 b1-5/0",     "- 2 4 4 3 2 b1-5/1",     "- 1 3 3 2 1 b1-5/0 fr3",
        "- 1 3 3 2 1 b1-5/0 fr4", "- - o 2 3 1",            "- - 1 3 4 2",            "o 2 2 o o o",
        "1 3 3 1 1 1 b1-6/0",     "2 4 4 2 2 2 b1-6/1",     "1 3 3 1 1 1 b1-6/0 fr3", "1 3 3 1 1 1 b1-6/0 fr4",
    },
    {   // augmented
        "- o 3 2 2 1",            "4 3 2 1 1 - b2-3/0 fr3", "- 2 1 o o -",            "- 3 2 1 1 - b2-3/0",
        "- 4 3 2 2 -",            "- - o 3 3 2",            "- - 1 o o 3",            "o 3 2 1 1 o",
        "- - 3 2 2 1",            "- - 4 3 3 2",            "3 2 1 o o 3",            "4 3 2 1 1 - b2-3/0",
    },
    {   // seventh
        "- o 2 o 2 o",            "- 1 3 1 3 1 b1-5/0",     "- 2 1 2 o 2",            "- 3 2 3 1 o",
        "- 4 3 4 2 -",            "- - o 2 1 2",            "- - 1 3 2 3",            "o 2 o 1 o o",
        "1 3 1 2 1 1 b1-6/0",     "2 4 2 3 2 2 b1-6/1",     "3 2 o o o 1",            "1 3 1 2 1 1 b1-6/0 fr4",
    },
    {   // major seventh
        "- o 2 1 2 o",            "- 1 3 2 3 1 b1-5/0",     "- 2 4 3 4 2 b1-5/1",     "- 3 2 o o o",
        "- 4 3 1 1 1 b1-3/0",     "- - o 2 2 2 b1-3/1",     "- - 1 3 3 3 b1-3/2",     "o x 2 4 4 4 b1-3/3",
        "- - 3 2 1 o",            "- - 4 3 2 1",            "3 2 o o o 2",            "1 x 2 2 1 - fr4",
    },
    {   // minor seventh
        "- o 2 o 1 o",            "- 1 3 1 2 1 b1-5/0",     "- 2 4 2 3 2 b1-5/1",     "- 1 3 1 2 1 b1-5/0 fr3",
        "- 1 3 1 2 1 b1-5/0 fr4", "- - o 2 1 1 b1-2/0",     "- - 1 3 2 2",            "o 2 o o o o",
        "1 3 1 1 1 1 b1-6/0",     "2 4 2 2 2 2 b1-6/1",     "1 3 1 1 1 1 b1-6/0 fr3", "1 3 1 1 1 1 b1-6/0 fr4",
    },
    {   // diminished seventh
        "- o 1 2 1 2",            "- 1 2 o 2 o",            "- 2 3 1 3 -",            "- 3 4 2 4 -",
        "- 2 3 1 3 - fr3",        "- - o 1 o 1",            "- - 1 2 1 2",            "- - 2 3 2 3",
        "- - 3 4 3 4",            "2 x 1 2 1 -",            "3 x 2 3 2 -",            "4 x 3 4 3 -",
    },
    {   // seventh with raised fifth
        "- o 3 o 2 1",            "- 1 x 1 3 2",            "- 2 1 2 o 3",            "- 1 x 1 3 2 fr3",
        "- 1 x 1 3 2 fr4",        "- - o 3 1 2",            "- - 1 4 2 3",            "o 3 o 1 1 o",
        "1 x 1 2 2 -",            "2 x 2 3 3 -",            "3 x 3 4 4 -",            "1 x 1 2 2 - fr4",
    },
    {   // sixth
        "- o 2 2 2 2 b1-4/1",     "- 1 3 3 3 3 b1-4/2",     "- 2 4 4 4 4 b1-4/3",     "- 3 2 2 1 o",
        "- 4 3 3 2 -",            "- - o 2 o 2",            "- - 1 3 1 3",            "o 2 2 1 2 o",
        "1 x o 2 1 -",            "2 x 1 3 2 -",            "3 2 o o o o",            "2 x 1 3 2 - fr3",
    },
    {   // ninth
        "2 1 2 1 2 - b3-5/0 fr4", "- 1 o 1 1 1 b1-3/0",     "- 2 1 2 2 2 b1-3/1",     "- 3 2 3 3 3 b1-3/2",
        "- 4 3 4 4 4 b1-3/3",     "- 2 1 2 2 2 b1-3/1 fr4", "- - 1 o 2 1",            "o 2 o 1 o 2",
        "1 3 1 2 1 3 b1-6/0",     "2 4 2 3 2 4 b1-6/1",     "3 2 o 2 o 1",            "1 3 1 2 1 3 b1-6/0 fr4",
    },
    {   // suspended fourth
        "- o 2 2 3 o",            "- 1 3 3 4 1 b1-5/0",     "- 1 3 3 4 1 b1-5/0 fr2", "- 3 3 o 1 1 b1-2/0",
        "- 1 3 3 4 1 b1-5/0 fr4", "- - o 2 3 3",            "- - 1 3 4 4 b1-2/3",     "o 2 2 2 o o",
        "1 3 3 3 1 1 b1-6/0",     "2 4 4 4 2 2 b1-6/1",     "3 x o o 1 3",            "1 3 3 3 1 1 b1-6/0 fr4",
    },
    {   // seventh with suspended fourth
        "- o 2 o 3 o",            "- 1 3 1 4 1 b1-5/0",     "- 1 3 1 4 1 b1-5/0 fr2", "- 1 3 1 4 1 b1-5/0 fr3",
        "- 1 3 1 4 1 b1-5/0 fr4", "- - o 2 1 3",            "- - 1 3 2 4",            "o 2 o 2 o o",
        "1 3 1 3 1 1 b1-6/0",     "2 4 2 4 2 2 b1-6/1",     "1 3 1 3 1 1 b1-6/0 fr3", "1 3 1 3 1 1 b1-6/0 fr4",
    },
    {   // minor sixth
        "- o 2 2 1 2",            "- 1 x o 2 1",            "- 2 x 1 3 2",            "- 3 x 2 4 3",
        "- 2 x 1 3 2 fr3",        "- - o 2 o 1",            "- - 1 3 1 2",            "o 2 2 o 2 o",
        "1 x o 1 1 -",            "2 x 1 2 2 -",            "3 x 2 3 3 -",            "4 x 3 4 4 -",
    },
    {   // added second
        "- o 2 2 o o",            "- 1 3 3 1 1 b1-5/0",     "- 2 4 4 2 2 b1-5/1",     "- 3 2 o 3 o",
        "- 1 3 3 1 1 b1-5/0 fr4", "- - o 2 3 o",            "- - 1 3 4 1",            "o 2 4 1 o o",
        "- - 3 2 1 3",            "- - 4 3 2 4",            "3 x o 2 o 3",            "- - 3 2 1 3 fr4",
    },
    {   // minor seventh with lowered fifth
        "- o 1 o 1 3",            "- 1 2 1 2 -",            "- 2 3 2 3 -",            "- 3 4 3 4 -",
        "- 1 2 1 2 - fr4",        "- - o 1 1 1 b1-3/0",     "- - 1 2 2 2 b1-3/1",     "- - 2 3 3 3 b1-3/2",
        "1 x 1 1 o -",            "2 x 2 2 1 -",            "3 x 3 3 2 -",            "4 x 4 4 3 -",
    },
    {   // seventh with raised ninth
        "2 1 2 2 - - fr4",        "- 1 o 1 2 -",            "- 2 1 2 3 -",            "- 3 2 3 4 -",
        "- 2 1 2 3 - fr3",        "- 2 1 2 3 - fr4",        "- 3 2 3 4 - fr4",        "- - 2 1 3 3",
        "- - 3 2 4 4",            "1 x 3 2 4 4 b1-2/3 fr2", "- - 2 1 3 3 fr4",        "- - 3 2 4 4 fr4",
    },
};
// clang-format on

void add_grip(KCFretboard& board, std::string_view grip) {
    constexpr int kStrings = 6;
    const auto digit = [&](size_t at) { return grip[at] - '0'; };
    for (int string = 1; string <= kStrings; ++string) {
        const auto at = size_t(kStrings - string) * 2;
        if (grip[at] == 'o' || grip[at] == 'x')
            board.AddFretCell(string, 0, 0, grip[at] == 'o' ? kOpenMark : kMutedMark);
        else if (grip[at] != '-')
            board.AddFretCell(string, digit(at), 0, kClosedMark);
    }
    if (const size_t barre = grip.find('b'); barre != grip.npos)
        board.AddFretBarre(digit(barre + 1), digit(barre + 3), digit(barre + 5));
    if (const size_t fret = grip.find("fr"); fret != grip.npos) {
        board.fretNumber = uint16_t(digit(fret + 2));
        board.flags |= kFretboardUpTheNeck;
    }
}

}  // namespace

std::optional<FretPreset> FindFretPreset(uint16_t character) {
    for (int kind = 0; kind < kPresetKinds; ++kind)
        for (int root = 0; root < KCFretGroup::kBoards; ++root)
            if (marbethCharMap[kind][root] == character) return FretPreset{kind, root};
    return {};
}

int GetMarbethGroup(uint16_t character) { return FindFretPreset(character).value_or(FretPreset()).kind; }

uint16_t GetPresetCharacter(FretPreset preset) { return marbethCharMap[preset.kind][preset.root]; }

void CreateBoard(KCFretboard& board, FretPreset preset) {
    constexpr int kFrets = 4;
    board.SetNumFrets(kFrets);
    board.cells.clear();
    board.barres.clear();
    set_bits(board.flags, kFretboardUpTheNeck, false);
    if (preset.kind >= 0 && preset.kind < kPresetKinds && preset.root >= 0 &&
        preset.root < KCFretGroup::kBoards)
        add_grip(board, kPresetGrips[preset.kind][preset.root]);
}

std::string NameOfFretGroups(uint16_t number) {
    if (number == kMajorFretGroups) return HardGetString(kMajorFretGroupName);
    if (number == kMinorFretGroups) return HardGetString(kMinorFretGroupName);
    return ChordSuffixToString(number);
}

void CreateBoards(const ChordAssign& chord, uint16_t character) {
    constexpr uint16_t kGuitar = 1;
    KCFretGroup group;
    group.SetName(NameOfFretGroups(chord.GetFretGroupNumber()));
    group.SetInstID(kGuitar, false);
    for (int root = 0; root < KCFretGroup::kBoards; ++root)
        CreateBoard(group.board(root), {GetMarbethGroup(character), root});
    group.SaveFretGroup(chord.GetFretGroupNumber(), 0);
}
