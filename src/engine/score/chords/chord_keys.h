#pragma once

#include <cstdint>
#include <vector>

class EKeySig;
struct ChordAssign;

// What a chord symbol sounds like, in MIDI keys. They aren't held within 0 to 127.

// Six tones of a suffix, in semitones from the root; further incis have more. A 0 ends them.
struct CHSUFFIXPLAY {
    int16_t offsets[6] = {};
};
static_assert(sizeof(CHSUFFIXPLAY) == 12);

// In octaves.
inline constexpr int RootAdd = 0, AltBassAdd = -2;

// Of a degree of the key, in the octave of its tonic.
int16_t ChordLetterToKeyNumber(const EKeySig& key, int degree, int alteration);
int16_t GetChordKeyNumber(const ChordAssign& chord, const EKeySig& key);
int16_t GetAltBassKeyNumber(const ChordAssign& chord, const EKeySig& key);

struct ChordKeys {
    static constexpr std::size_t kMostKeys = 64;

    int16_t root = 0;
    int16_t bass = 0;  // 0 without one
    // Those that the chord is set to play: root, bass, the tones of its suffix, the strings of its diagram.
    std::vector<int16_t> keys;
};
ChordKeys chordcalc(const ChordAssign& chord, const EKeySig& key, bool force_suffix = false);
