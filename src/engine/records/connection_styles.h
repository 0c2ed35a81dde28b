#pragma once

#include <cstdint>

#include "engine/records/points.h"

// A point of an entry that the end of a smart shape hangs on.
enum SSENTCNCT_INDEX : int16_t {
    kEntryTopLeft = 0,
    kEntryTopRight = 1,
    kEntryBottomRight = 2,
    kEntryBottomLeft = 3,
    kStemTopLeft = 4,
    kStemTopRight = 5,
    kStemBottomRight = 6,
    kStemBottomLeft = 7,
    kNoteTopLeft = 8,
    kNoteTopRight = 9,
    kNoteBottomRight = 10,
    kNoteBottomLeft = 11,
    kNoteLeftOfHead = 12,
    kNoteRightOfHead = 13,
    kSyllableRight = 14,
    kSyllableLeft = 15,
    kSyllableEnd = 16,
    kEntryRight = 17,
    kDotsRight = 18,
    kDurationEnd = 19,
    kSystemStart = 20,
    kSystemEnd = 21,
};

// Where an end of a kind of smart shape stands: a point, and the offset from there in OVPU. A document has a
// table for each kind; these are the ones it starts with.
struct SSENTCNCTSTYLE {
    int16_t connection = kEntryTopLeft;
    ETOFFSET offset;
    bool operator==(const SSENTCNCTSTYLE&) const = default;
};
static_assert(sizeof(SSENTCNCTSTYLE) == 6);

inline constexpr int kSlurStyles = 29;
inline constexpr int kTabSlideStyles = 18;
inline constexpr int kGlissandoStyles = 2;
inline constexpr int kBendCurveStyles = 8;
inline constexpr int kWordExtensionStyles = 9;
inline constexpr int kHyphenStyles = 2;

// By the two ends' surroundings: starts and ends, over and under, at notes, stems, beams and grace notes.
inline constexpr SSENTCNCTSTYLE StdSlurConnectStyles[kSlurStyles] = {
    {kEntryTopRight, {0, 12}},      {kEntryTopRight, {0, 12}},    {kStemTopRight, {12, -24}},
    {kStemTopLeft, {-12, -24}},     {kEntryBottomLeft, {0, -12}}, {kEntryBottomLeft, {0, -12}},
    {kStemBottomRight, {12, 24}},   {kStemBottomLeft, {-12, 24}}, {kStemTopRight, {12, -24}},
    {kStemTopLeft, {-12, -24}},     {kStemTopRight, {6, 4}},      {kStemTopLeft, {-12, -48}},
    {kStemBottomRight, {8, 0}},     {kStemBottomLeft, {-6, 48}},  {kEntryBottomLeft, {0, -3}},
    {kEntryBottomRight, {-24, -3}}, {kEntryTopRight, {0, 3}},     {kEntryTopLeft, {0, 9}},
    {kStemTopRight, {0, 12}},       {kStemTopLeft, {0, 12}},      {kStemBottomRight, {0, -12}},
    {kStemBottomLeft, {0, -12}},    {kStemTopRight, {24, -24}},   {kStemTopRight, {24, -24}},
    {kStemBottomRight, {24, 24}},   {kEntryTopRight, {0, 8}},     {kEntryTopRight, {0, 8}},
    {kEntryBottomLeft, {0, -8}},    {kEntryBottomLeft, {0, -8}},
};

inline constexpr SSENTCNCTSTYLE StdTabSlideConnectStyles[kTabSlideStyles] = {
    {kNoteRightOfHead, {6, 0}}, {kNoteLeftOfHead, {-6, 0}}, {kNoteRightOfHead, {6, 0}},
    {kNoteLeftOfHead, {-6, 0}}, {kNoteRightOfHead, {6, 0}}, {kNoteLeftOfHead, {-6, 0}},
    {kNoteRightOfHead, {6, 0}}, {kNoteLeftOfHead, {-6, 0}}, {kNoteBottomRight, {6, 0}},
    {kNoteTopLeft, {-6, 0}},    {kNoteBottomRight, {6, 0}}, {kNoteTopLeft, {-6, 0}},
    {kNoteTopRight, {6, 0}},    {kNoteBottomLeft, {-6, 0}}, {kNoteTopRight, {6, 0}},
    {kNoteBottomLeft, {-6, 0}}, {kNoteRightOfHead, {6, 0}}, {kNoteLeftOfHead, {-6, 0}},
};

inline constexpr SSENTCNCTSTYLE StdGlissandoConnectStyles[kGlissandoStyles] = {
    {kNoteRightOfHead, {8, 0}},
    {kNoteLeftOfHead, {-8, 0}},
};

inline constexpr SSENTCNCTSTYLE StdBendCurveConnectStyles[kBendCurveStyles] = {
    {kNoteTopRight, {8, 0}},  {kEntryTopLeft, {0, 23}}, {kEntryTopLeft, {0, 23}},  {kEntryTopLeft, {0, 4}},
    {kEntryTopLeft, {0, 40}}, {kEntryTopLeft, {0, 40}}, {kNoteTopRight, {36, 23}}, {kNoteTopRight, {36, 40}},
};

// The first and the seventh also take the document's offsets of word extensions.
inline constexpr SSENTCNCTSTYLE StdWordExtConnectStyles[kWordExtensionStyles] = {
    {kSyllableEnd, {4, 1}},  {kEntryRight, {0, 0}},  {kSystemStart, {12, 0}},
    {kSystemEnd, {-12, 0}},  {kDotsRight, {0, 0}},   {kDurationEnd, {-8, 0}},
    {kSyllableEnd, {42, 0}}, {kSyllableEnd, {0, 0}}, {kEntryRight, {0, 0}},
};

inline constexpr SSENTCNCTSTYLE StdHyphenConnectStyles[kHyphenStyles] = {
    {kSyllableRight, {0, 0}},
    {kSyllableLeft, {0, 0}},
};

// How round slurs are, by their length. Between two lengths the shape is between theirs.
struct SlurControlStyle {
    int16_t length = 0;  // OVPU
    int16_t inset = 0;   // of the control points, in 1/2048 of the slur's length
    int16_t height = 0;  // OVPU
    bool operator==(const SlurControlStyle&) const = default;
};
static_assert(sizeof(SlurControlStyle) == 6);
inline constexpr int kSlurControlStyles = 4;
inline constexpr SlurControlStyle StdSlurControlStyles[kSlurControlStyles] = {
    {36, 614, 16},
    {288, 512, 60},
    {864, 410, 72},
    {1152, 369, 80},
};
