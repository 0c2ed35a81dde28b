#pragma once

#include <cstdint>

#include "engine/records/points.h"

// Which of a note's two ties: the one that starts there, or the one that ends.
enum TieSide : int16_t { kTieStarts = 0, kTieEnds = 1 };

// Which way the ties of a chord curve.
enum TieChordRule : int16_t {
    kTiesSplitByNotes = 0,
    kTiesOuterOut = 1,  // the outer ones away from the chord, the others by their height
    kTiesSplitByTies = 2,
};
// And a tie between stems that go different ways.
enum TieMixedStemRule : int16_t { kTieOver = 0, kTieUnder = 1, kTieAgainstStem = 2 };
// How ties keep off staff lines.
enum TieLineRule : int16_t { kTieIgnoresLines = 0, kTieCentredInSpace = 1, kTieKeepsOffLines = 2 };

// The end of a tie, in steps of two by: over or under, and ordinary, outer or beside the stem. Even ones are
// starts, odd ones ends.
inline constexpr int kTieConnectStyles = 12;
inline constexpr ETOFFSET gTieStdConnectStyles[kTieConnectStyles] = {
    {8, 6},  {-8, 6},  {8, -6}, {-8, -6}, {8, 6},  {-8, 6},
    {8, -6}, {-8, -6}, {8, 6},  {-8, 6},  {8, -6}, {-8, -6},
};

struct TIE_CTLPT_INFO {
    int16_t fraction = 409;  // inset from the end, in 1/2048 of the tie's length
    int16_t height = 18;     // OVPU
    int16_t inset = 8;       // the same inset in OVPU
    bool operator==(const TIE_CTLPT_INFO&) const = default;
};
struct TIE_CTLPT_STYLE {
    int16_t length = 0;  // OVPU
    TIE_CTLPT_INFO start, end;
    bool operator==(const TIE_CTLPT_STYLE&) const = default;
};
// For short, medium and long ties, and for pieces that end a tie at a system's start.
inline constexpr int kTieControlStyles = 4;
inline constexpr TIE_CTLPT_STYLE gTieStdControlStyles[kTieControlStyles] = {
    {174, {409, 18, 8}, {409, 18, 8}},
    {288, {409, 36, 8}, {409, 36, 8}},
    {576, {409, 50, 8}, {409, 50, 8}},
    {0, {409, 18, 8}, {409, 18, 8}},
};

// How a document draws its ties. Distances are in OVPU, switches 0 or 1.
struct TIE_GLOBALS {
    int16_t thicknessRight = 6, thicknessLeft = 6;
    int16_t breakForTimeSigs = 1, breakForKeySigs = 1;
    int16_t timeSigLeftOffset = 12, timeSigRightOffset = 12;  // gaps around the sign
    int16_t keySigLeftOffset = 12, keySigRightOffset = 12;
    int16_t sysBreakLeftAdjust = 0, sysBreakRightAdjust = 0;
    int16_t useOuterPlacement = 1;
    int16_t secondsPlacement = 3;  // 1 moves starts, 2 ends
    int16_t chordRule = kTiesOuterOut;
    int16_t opposingSeconds = 1;
    int16_t mixedStemRule = kTieOver;
    int16_t afterSingleDot = 1, afterMultipleDots = 1;
    int16_t beforeAccidental = 1;  // of a single note
    int16_t lineRule = kTieKeepsOffLines;
    int16_t lineDistance = 8;
    int16_t insetByFraction = 1;     // else the insets in OVPU count
    int16_t interpolates = 1;        // between the control styles
    int16_t hasEndControlStyle = 0;  // the fourth control style is used
    int16_t onlyVisibleLines = 1;

    ETOFFSET connectStyles[kTieConnectStyles] = {{8, 6},  {-8, 6},  {8, -6}, {-8, -6}, {8, 6},  {-8, 6},
                                                 {8, -6}, {-8, -6}, {8, 6},  {-8, 6},  {8, -6}, {-8, -6}};
    TIE_CTLPT_STYLE controlStyles[kTieControlStyles] = {gTieStdControlStyles[0], gTieStdControlStyles[1],
                                                        gTieStdControlStyles[2], gTieStdControlStyles[3]};
    bool operator==(const TIE_GLOBALS&) const = default;
};
// The document keeps it in three pieces.
inline constexpr int kTieOptionBytes = 48;
inline constexpr int kTieConnectBytes = 48;
inline constexpr int kTieControlBytes = 56;
static_assert(sizeof(TIE_GLOBALS) == kTieOptionBytes + kTieConnectBytes + kTieControlBytes);
