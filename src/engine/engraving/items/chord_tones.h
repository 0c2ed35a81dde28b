#pragma once

#include <optional>
#include <string>

#include "engine/records/units.h"

class EKeySig;
struct ChordAssign;

// The values of the document's ChordStyle.
enum ChordNaming : int16_t {
    kChordLetters = 0,
    kRomanNumerals = 1,
    kNashvilleSignFirst = 2,
    kGermanChords = 3,
    kSolfegeChords = 4,
    kLettersWithNaturalB = 5,
    kLettersWithH = 6,
    kNashvilleSignLast = 7,
};

// The root or the bass of a chord symbol, as it is shown: a degree of the key, altered against its signature.
struct ChordTone {
    int degree = 0, alteration = 0;
    bool lowercase = false;

    // With `capo` as far down as the symbol's own capo raises it. Simpler spellings if the document asks.
    static ChordTone of(const ChordAssign& chord, bool bass, const EKeySig& key, bool capo = true);

    char letter(const EKeySig& key) const;
    int accidental(const EKeySig& key) const;  // sharps behind the letter; flats count below 0
};

// The other spelling of a tone where that has fewer accidentals, or suits the key better.
void reduc_chrd(const EKeySig& key, ChordTone& tone);
// A letter, counted from C.
char ScaleDegreeToUSAChar(const EKeySig& key, int letter);

// As a person types it, whatever the document's style: "Bb". Nothing with more than ten accidentals.
std::optional<std::string> ChordLetterToChordLetterString(const ChordAssign& chord, bool bass, bool capo,
                                                          const EKeySig& key);

// How the symbols of a chord are set. While it only measures nothing is drawn, and no bounds grow.
struct ChordPen {
    bool measure = false;
    bool italic = false;
};
// In the document's style. Answers the x behind it.
OVPU DrawChordLetter(ChordTone tone, const EKeySig& key, OVPU x, OVPU y, ChordPen pen);
// Words in the font of chords.
OVPU DrawChordText(const std::string& text, OVPU x, OVPU y, ChordPen pen);
