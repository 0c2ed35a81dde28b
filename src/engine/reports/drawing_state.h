#pragma once

#include <cstdint>

#include "engine/records/units.h"

// ORVENASTATE::flags.
enum DrawingStateFlag : uint16_t {
    kPieceEnds = 0x0001,    // a tie that leaves the measure runs to its end
    kPieceStarts = 0x0002,  // ties that arrive from the left are drawn
};

// What is being drawn: handed down through all drawing of music.
struct ORVENASTATE {
    int16_t page = 0;    // 0 in scroll view and previews
    int16_t system = 0;  // kScrollSystem in scroll and studio view, 0 outside of a system
    int16_t staff = 0;   // kNoRealStaff: not in a staff of the score
    int16_t measure = 0;
    int16_t layer = 0;
    int16_t firstMeasure = 0;               // of the system; 0 = not known
    int16_t endMeasure = 0;                 // the first one after the system
    int16_t rangeFirst = 0, rangeLast = 0;  // measures of a clipped range; 0 = none
    int32_t scaling = 0;                    // of the system, hundredths of a percent; 0 is 100%
    uint16_t flags = 0;                     // DrawingStateFlag
    OVPU leftLimit, rightLimit;             // the drawn part of the measure, unstretched; both 0 = all of it
    int16_t splitMeasure = 0;               // the one that goes on in the next system; 0 = none
    OVPU splitOffset;                       // where its drawn part starts

    static constexpr int16_t kNoRealStaff = 0x7FFF;
};
