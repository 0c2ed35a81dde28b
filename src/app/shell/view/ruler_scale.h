#pragma once

#include <cstdint>
#include <vector>

#include "engine/records/measurement_units.h"

namespace shell {

// How a ruler is divided for a unit at a zoom: into labelled segments, and those as finely as can be seen.
struct RulerScale {
    RulerScale(EUNIT unit, int16_t percent);

    double segmentLength = 0;  // dots; 0 when no segment is wide enough for its label
    int32_t labelStep = 0;
    std::vector<uint8_t> tickHeights;  // of one segment, evenly apart; the first one is the labelled one
};

}  // namespace shell
