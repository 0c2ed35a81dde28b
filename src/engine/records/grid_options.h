#pragma once

#include <cstdint>

// The grid that page elements can snap to, as a document keeps it. Settings without a name are kept through
// load and save.
struct GridOptions {
    struct Color {
        uint16_t red, green, blue;
        bool operator==(const Color&) const = default;
    };
    int16_t kept[2] = {};
    int16_t kept2[19] = {1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1};
    int16_t kept3[2] = {};
    uint16_t flags = 0;
    int16_t kept4[17] = {1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1};
    int16_t kept5 = 0;
    int16_t horizontalGuides = 0, verticalGuides = 0;
    int16_t kept6[6] = {0, 4608, 0, 4608, 0, 2304};
    Color gridColor{0x7FFF, 0x7FFF, 0x7FFF};
    Color guideColor{0, 0xFFFF, 0xFFFF};
    int16_t kept7[2] = {4, 2};
    bool operator==(const GridOptions&) const = default;
};
static_assert(sizeof(GridOptions) == 116);

inline constexpr int kMostGuides = 999;
struct GuideLine {
    int16_t place = 0, kept = 0;
    bool operator==(const GuideLine&) const = default;
};
static_assert(sizeof(GuideLine) == 4);
