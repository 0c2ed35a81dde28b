#pragma once

#include <cstdint>
#include <vector>

// The record of a key of the document.
struct KeyFormat {
    int16_t divisions = 0, scaleTones = 0;
    int16_t reserved[4] = {};
};

// What a key makes of its letters. Tables are shared by all keys that look alike, and never go.
struct KeyTables {
    static constexpr int kMost = 128;  // letters, and semitones, of an octave

    struct Sign {
        int16_t letter = 0, amount = 0;
        auto operator<=>(const Sign&) const = default;
    };

    int16_t scaleTones = 7, divisions = 12;
    int16_t toneCentre = 0;
    std::vector<int16_t> natural = {0, 2, 4, 5, 7, 9, 11};  // semitones of the letters
    std::vector<int16_t> alteration;                        // of each letter
    std::vector<uint32_t> map;                              // of each semitone: KeyMapFlag
    std::vector<Sign> signs;                                // in the order of the signature

    auto operator<=>(const KeyTables&) const = default;
};

// Keys that the document doesn't define soundly count as major, or as C major when they have no accidentals.
// Without `read_records` its own keys do too.
const KeyTables& GetKeyTables(uint16_t key, bool read_records);
