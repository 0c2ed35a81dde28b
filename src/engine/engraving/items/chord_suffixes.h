#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/engraving/items/chord_tones.h"
#include "engine/score/marks/chords.h"

// What follows the root of a chord symbol, and fretboards that are made of characters in the same way.

std::vector<CHSUFFIX> LoadChordSuffixList(uint16_t number);
std::vector<CHSUFFIX> LoadFretSuffixList(uint16_t number);

struct SuffixExtent {
    OVPU right;   // at least where it starts
    OVPU lowest;  // of the baselines of its characters; at most its own
};
SuffixExtent DrawChordSuffix(std::span<const CHSUFFIX> suffix, OVPU x, OVPU y, ChordPen pen);

// Its characters in their order; flats and sharps are those of the music font.
std::string ChordSuffixToString(uint16_t number);
