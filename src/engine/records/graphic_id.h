#pragma once

#include <compare>
#include <cstdint>

// Names one stored graphic: a picture on a page, in a measure or in a shape.
struct GraphicID {
    int16_t document = 0;
    int16_t kind = 0;      // the tag of its record; 0: none
    int16_t cmper = -2;    // page, staff or shape
    int16_t measure = -2;  // of a picture in a measure
    int16_t index = -1;    // -1: not stored yet
    auto operator<=>(const GraphicID&) const = default;
};
