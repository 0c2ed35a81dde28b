#pragma once

#include <cstdint>

#include "engine/records/units.h"

struct SSYSINFO;

inline constexpr int16_t kWidthOfNewMeasure = 600;  // OVPU, of one that has none yet

enum MetricsFlag : uint16_t {
    kBeginsSystem = 1,  // it must
    kBeginsPage = 2,
    kCanBeSplit = 4,
    kIsMeasureRest = 8,    // several measures drawn as one
    kBeginsMovement = 16,  // it follows a final barline and a break
};

// What a measure asks of the line it stands in. The lead (leads.h) isn't stretched, the width is.
struct MEASMETRICS {
    OVPU width;
    OVPU minWidth;         // least one without collisions
    OVPU leadFirst, lead;  // at the start of a system, and inside one
    OVPU leadContinued;    // of its second piece, when it can be split
    OVPU tail;             // of a system that ends before this measure
    int16_t next = 0;      // the measure after it
    uint16_t flags = 0;    // MetricsFlag
};

// From records alone, for the current part. `staves`: those of the list that is laid out; leads count them.
// Measures inside a measure rest are never asked for. `alike`: those of a measure that has the same signs
// before it and at its start, so that they needn't be measured again.
MEASMETRICS GetMeasureMetrics(SSYSINFO& staves, int16_t measure, const MEASMETRICS* alike = nullptr);
