#pragma once

#include <cstdint>

inline constexpr uint16_t kRestUsesSymbols = 0x0001;  // MeasureRestData::restFlags: short ones

// How a rest over several measures looks. Distances are in OVPU.
struct MeasureRestData {
    int16_t measureWidth = 360;
    int16_t endMeasure = 0;       // the first one after the rest
    int16_t numberOffset = -12;   // upward
    int16_t shapeID = 1;          // of the bar
    int16_t minimumMeasures = 2;  // that get a number; in the document's options also what becomes a rest
    int16_t symbolThreshold = 9;  // shorter ones are drawn as rests
    int16_t symbolSpacing = 48;
    int16_t reserved = 0;
    int16_t shapeStartAdjust = 0, shapeEndAdjust = 0;
    int16_t reserved2 = 0;
    uint16_t restFlags = 0;
    bool operator==(const MeasureRestData&) const = default;
};
static_assert(sizeof(MeasureRestData) == 24);
