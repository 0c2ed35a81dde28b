#pragma once

#include <cstdint>

// The n-th syllable of a lyric, on an entry. The record's tag says whether it is a verse, a chorus or a
// section.
struct LyricData {
    uint16_t numberWord = 0;                 // see lyric_number
    int16_t syllable = 0;                    // 1 is the first of the text
    int16_t horzOffset = 0, vertOffset = 0;  // OVPU
    int16_t wordExt = 0;  // 1: a smart word extension starts here; without those its end's distance in OVPU

    static constexpr int kMostLyrics = 4095;
    // The lyric's number among those of its kind. The bits above it are flags that are kept.
    int lyric_number() const { return numberWord & 0x0FFF; }
    void set_lyric_number(int number) { numberWord = uint16_t((numberWord & 0xF000) | (number & 0x0FFF)); }
    bool operator==(const LyricData&) const = default;
};
static_assert(sizeof(LyricData) == 10);

// Of a syllable under its note; 0 leaves it to the document.
enum LY_JUSTIFY : int16_t { LY_JUSTIFY_NONE = 0, kLyricCentred = 1, kLyricLeft = 2, kLyricRight = 3 };
enum LY_ALIGN : int16_t { LY_ALIGN_NONE = 0, kLyricAtCentre = 1, kLyricAtLeft = 2, kLyricAtRight = 3 };

// Syllables that the document can place differently.
enum LY_SYLL_POS_TYPE : int16_t {
    kOrdinarySyllable = 0,
    kSyllableWithExtension = 1,
    kFirstSyllable = 2,  // of a text
    kSyllableAtSystemStart = 3,
    kSyllableKinds = 4,
};
struct LyricSyllableStyle {
    int16_t align = 0, justify = 0, on = 0;
    bool operator==(const LyricSyllableStyle&) const = default;
};
static_assert(sizeof(LyricSyllableStyle) == 6);
inline constexpr LyricSyllableStyle StdLyricSyllPosStyles[kSyllableKinds] = {
    {kLyricAtCentre, kLyricCentred, 1},
    {kLyricAtLeft, kLyricLeft, 1},
    {kLyricAtLeft, kLyricLeft, 0},
    {kLyricAtLeft, kLyricLeft, 0},
};
