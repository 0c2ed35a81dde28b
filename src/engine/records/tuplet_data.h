#pragma once

#include <cstdint>

#include "engine/records/bits.h"
#include "engine/records/units.h"

// TupletData::tupFlags.
enum TupletFlag : uint16_t {
    kTupletLevel = 0x0001,
    kTupletFullDuration = 0x0002,  // the bracket reaches to the end of the last duration
    kTupletMetricCentre = 0x0004,  // the number stands there, not in the middle of the bracket
    kTupletOutsideStaff = 0x0008,
    kTupletHidden = 0x0020,
};

// TupletData::tupStyle, beside the number's style, the placement and the bracket's shape.
enum TupletStyle : uint16_t {
    kTupletMovesSideways = 0x0080,
    kTupletIgnoresOffsets = 0x0100,  // of the document
    kTupletBreaksBracket = 0x0200,   // for the number
    kTupletEqualEnds = 0x0400,
    kTupletBelow = 0x0800,  // older placement
    kTupletFollowsNotes = 0x4000,
};

enum TupletNumber : uint8_t {
    kNoTupletNumber = 0,
    kTupletNumber = 1,
    kTupletRatio = 2,
    kTupletRatioAndNote = 3,
    kTupletRatioAndNotes = 4,
};
enum TupletPlace : uint8_t {
    kTupletManual = 0,
    kTupletStemSide = 1,
    kTupletNoteSide = 2,
    kTupletAbove = 3,
    kTupletBelowNotes = 4,
};
enum TupletBracket : uint8_t { kNoTupletBracket = 0, kTupletCurve = 1, kTupletStraight = 2, kTupletSlur = 3 };
enum TupletAutoBracket : uint8_t {
    kTupletBracketAlways = 0,
    kTupletBracketUnlessBeamed = 1,
    kTupletBracketUnlessBeamSide = 2,
};

// n notes of one duration in the time of m of another, and how number and bracket look. Distances are in
// OVPU; vertical ones lead away from the notes.
struct TupletData {
    uint16_t symbolicNum = 0;  // n
    int16_t symbolicDur = 0;   // ODU
    uint16_t refNum = 0;       // m
    int16_t refDur = 0;
    uint16_t tupFlags = kTupletMetricCentre | kTupletOutsideStaff;
    int16_t tupHorz = 0, tupVert = 24;
    int16_t brackHorz = 0, brackVert = 0;  // of the bracket alone
    uint16_t tupStyle = 0x6711;
    int16_t leftHook = -12, leftExtend = 0;
    int16_t rightHook = -12, rightExtend = 0;
    int16_t slope = 0;  // how far the right end is raised

    // The length as written, and the time that it takes.
    ODU total() const { return ODU(int64_t(symbolicNum) * symbolicDur); }
    ODU reference() const { return ODU(int64_t(refNum) * refDur); }

    TupletNumber number_style() const { return TupletNumber(get_field<0, 4>(tupStyle)); }
    void set_number_style(TupletNumber style) { set_field<0, 4>(tupStyle, style); }
    TupletPlace placement() const { return TupletPlace(get_field<4, 3>(tupStyle)); }
    void set_placement(TupletPlace place) { set_field<4, 3>(tupStyle, place); }
    TupletBracket bracket() const { return TupletBracket(get_field<12, 2>(tupStyle)); }
    void set_bracket(TupletBracket bracket) { set_field<12, 2>(tupStyle, bracket); }
    TupletAutoBracket GetAutoBracketStyle() const { return TupletAutoBracket(get_field<6, 2>(tupFlags)); }
    void SetAutoBracketStyle(TupletAutoBracket style) { set_field<6, 2>(tupFlags, style); }

    bool operator==(const TupletData&) const = default;
};
static_assert(sizeof(TupletData) == 30);
