#pragma once

#include <cstdint>
#include <optional>
#include <string>

class KCFretboard;
struct ChordAssign;

// Grips of the guitar for 16 kinds of chords on all roots. Fonts of fretboards have a character for each.

inline constexpr int kPresetKinds = 16;

struct FretPreset {
    int kind = 0;  // from major on
    int root = 0;  // from A, as the boards of a group
};

std::optional<FretPreset> FindFretPreset(uint16_t character);
int GetMarbethGroup(uint16_t character);  // its kind; major for any other character
uint16_t GetPresetCharacter(FretPreset preset);

// The diagram stays as locked as it is, and is empty for a preset that there isn't.
void CreateBoard(KCFretboard& board, FretPreset preset);
// The chord's first group becomes that of the character's kind.
void CreateBoards(const ChordAssign& chord, uint16_t character);
// What the groups under a number are called: by their suffix, or major and minor.
std::string NameOfFretGroups(uint16_t number);

// Gives the document the records by which chords find their characters in its font of fretboards. Those that
// it has already take that font.
void MakeOrvenaGuitarRecords();
