#pragma once

#include <cstdint>

#include "engine/records/bits.h"

// MeasSpecData::flags1. The low three bits are a MS_POSMODE.
enum MeasureFlag1 : uint16_t {
    kPositioningMask = 0x0007,     // each part has its own
    kEvenSpacing = 0x0008,         // music spreads over its real length, not over the metre's
    kCompositeDurations = 0x0040,  // beatDur is the number of a list
    kCompositeBeats = 0x0080,      // beats is the number of a list
    kHasSplitPoints = 0x0100,
    kHasNumberPositions = 0x0400,  // measure numbers placed one by one
    kHeavyBarline = 0x1000,        // on the right: double, thick or final
    kHasSmartShapeMarks = 0x2000,
    kClosingBarline = 0x8000,  // heavy or a backward repeat; word extensions end here
};

// MeasSpecData::flags2.
enum MeasureFlag2 : uint16_t {
    kHasTextRepeats = 0x0001,
    kHasEnding = 0x0002,  // one starts here, or the backward repeat closes one
    kBackwardRepeat = 0x0004,
    kForwardRepeat = 0x0008,
    kRightBarlineMask = 0x00F0,
    kHasMeasureText = 0x0100,
    kHasOssias = 0x0200,
    kBreaksMeasureRest = 0x2000,
    kHasMeasureExpressions = 0x4000,
    kSystemBreak = 0x8000,  // the measure starts a new system
};

// MeasSpecData::flags3.
enum MeasureFlag3 : uint16_t {
    kShownMetreAbbreviated = 0x0002,
    kShowsOtherMetre = 0x0004,  // dispBeats and dispBeatDur are drawn, not the real metre
    kLeftBarlineMask = 0x00F0,
    kShownCompositeBeats = 0x0100,
    kShownCompositeDurations = 0x0200,
    kPageBreak = 0x0800,  // the measure starts a new page; each part has its own
};

// How the music of a measure finds its place.
enum MS_POSMODE : uint16_t {
    kPositionByTime = 0,
    kPositionByBeats = 2,  // by the beat chart, as beat spacing made it
    kPositionNew = 4,      // by time, until the measure is spaced
    kPositionByNotes = 6,  // by the beat chart, as note spacing made it
};

enum Barline : uint8_t {
    kNoBarline = 0,
    kNormalBarline = 1,
    kDoubleBarline = 2,
    kDashedBarline = 3,
    kThickBarline = 4,
    kFinalBarline = 5,
    kTickBarline = 6,       // only ossias name it; drawn like a normal one
    kCustomBarline = 14,    // a shape
    kDocumentBarline = 15,  // on the left: what the document's options say
};

// The stored record of a measure. MSPEC (engine/score/measures/measure.h) adds its number and what it can do.
struct MeasSpecData {
    int16_t width = 0;   // OVPU; each part has its own
    uint16_t key = 0;    // see engine/score/pitch/key.h
    uint16_t beats = 0;  // the metre: see TIMESIG
    uint16_t beatDur = 0;
    uint16_t flags1 = 0;
    uint16_t flags2 = 0;
    uint16_t dispBeats = 0;  // another metre to show, with kShowsOtherMetre
    uint16_t dispBeatDur = 0;
    uint16_t flags3 = kLeftBarlineMask;
    uint16_t barShape = 0;  // with kCustomBarline
    uint16_t leftBarShape = 0;
    int16_t frontSpace = 0;  // added to the room before the music, OVPU; each part has its own
    int16_t backSpace = 0;   // and after it

    MS_POSMODE positioning() const { return MS_POSMODE(flags1 & kPositioningMask); }
    void set_positioning(MS_POSMODE mode) { set_field<0, 3>(flags1, mode); }
    bool uses_beat_chart() const {
        return positioning() == kPositionByBeats || positioning() == kPositionByNotes;
    }

    bool operator==(const MeasSpecData&) const = default;
};
static_assert(sizeof(MeasSpecData) == 26);

inline constexpr int16_t kMostMeasures = 32766;
inline constexpr int16_t kToTheEnd = 32767;  // as the last measure of a range: also when more are added
