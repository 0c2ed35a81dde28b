#pragma once

#include <cstdint>
#include <string>
#include <string_view>

class EKeySig;
struct ChordAssign;
namespace platform {
class Window;
}

// Chord symbols as a person types them, in the bytes of their suffixes:
//
//     Am7/G     root, suffix, bass; "_" puts the bass under a line, "|" lower behind the slash
//     C:12      the suffix of this number; :0 lets the person choose
//     C7:f2     with the second group of fretboards

// A setting of the program: whether "%" and "*" stand for the signs of half-diminished and diminished chords.
inline bool DoTypeIntoScoreMapping = true;

// Of a letter, counted from C.
int16_t USACharToScaleDegree(char letter, const EKeySig& key);
// From there to the degree of the key.
int16_t TranslateScaleDegreeFromCMajor(int step, const EKeySig& key);

// With `capo` the tones are those that are fingered. False, and the text ends there, at a tone that has too
// many accidentals.
bool ChordToChordString(const ChordAssign& chord, std::string& text, bool capo, const EKeySig& key);

enum ChordTextResult : int16_t { kNoChordText = 0, kChordRead = 1, kChordSuffixUnknown = 2 };
// Changes tones, suffix and what is shown; the chord keeps its places and its style. The suffix stood from
// `suffix_start` to before `suffix_end`; -1 without one. `interactive` offers the suffixes that there are for
// one that there isn't.
ChordTextResult ChordStringToChord(ChordAssign& chord, platform::Window* over, std::string_view text,
                                   const EKeySig& key, int16_t* suffix_start = nullptr,
                                   int16_t* suffix_end = nullptr, bool interactive = false);
