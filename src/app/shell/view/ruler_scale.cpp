#include "app/shell/view/ruler_scale.h"

#include <algorithm>
#include <array>

namespace shell {

namespace {

// Into how many parts a segment is cut, and those again; 0 ends it.
using Divisors = std::array<int, 4>;
constexpr Divisors kEighths{2, 2, 2}, kSixteenths{2, 2, 2, 2}, kTenths{2, 5}, kFifths{5, 2},
    kTwentieths{2, 2, 5}, kSixths{2, 3, 2}, kTwelfths{2, 2, 3}, kThirds{3, 4, 2}, kTwentyFourths{2, 3, 4};

struct Segment {
    int bases;  // how many of the unit's base length
    Divisors divisors;
};

struct UnitRow {
    double base_dots;  // at 100 %
    int label;         // of one base length
    int least_dots;
    std::vector<Segment> segments;  // tried in this order
};

std::vector<Segment> in_twelves(Segment one, Segment two) {
    return {one,
            two,
            {4, kEighths},
            {8, kEighths},
            {12, kTwelfths},
            {24, kTwelfths},
            {48, kEighths},
            {96, kSixteenths}};
}

std::vector<Segment> in_tens(std::vector<Segment> small) {
    small.insert(small.end(),
                 {{5, kFifths}, {10, kTenths}, {20, kTwentieths}, {50, kFifths}, {100, kTenths}});
    return small;
}

UnitRow row_of(EUNIT unit) {
    const UnitRow rows[] = {
        {72, 288, 36, in_twelves({1, kTwelfths}, {2, kEighths})},                      // OVPU
        {72, 1, 24, in_tens({{1, kSixteenths}, {2, kSixteenths}})},                    // inches
        {72 / 2.54, 1, 24, in_tens({{1, kTenths}})},                                   // centimetres
        {72, 72, 36, in_twelves({1, kSixths}, {2, kTwelfths})},                        // points
        {72, 6, 24, in_twelves({1, kSixths}, {2, kTwelfths})},                         // picas
        {72, 12, 24, in_twelves({1, kThirds}, {2, kTwentyFourths})},                   // spaces
        {72, 8, 24, {{1, kSixteenths}, {2, kEighths}, {4, kEighths}, {8, kEighths}}},  // 36 OVPU
    };
    const int index = int(unit) - 1;
    return rows[index >= 0 && index < int(std::size(rows)) ? index : 0];
}

// Each coarser division that a tick belongs to makes it taller.
std::vector<uint8_t> tick_heights(const Divisors& divisors, double length) {
    constexpr int kMostTicks = 32, kLabelled = 15, kPerLevel = 2;
    const int limit = std::min(kMostTicks, int(length) / 2);
    std::vector<int> levels;
    int count = 1;
    for (const int parts : divisors) {
        if (!parts || count * parts >= limit) break;
        levels.push_back(count *= parts);
    }
    std::vector<uint8_t> heights(size_t(count), 0);
    for (const int ticks : levels)
        for (int i = 0; i < count; i += count / ticks) heights[size_t(i)] += kPerLevel;
    heights[0] = kLabelled;
    return heights;
}

}  // namespace

RulerScale::RulerScale(EUNIT unit, int16_t percent) {
    const UnitRow row = row_of(unit);
    for (const Segment& segment : row.segments) {
        const double length = segment.bases * row.base_dots * percent / 100;
        if (length < row.least_dots) continue;
        segmentLength = length;
        labelStep = row.label * segment.bases;
        tickHeights = tick_heights(segment.divisors, length);
        return;
    }
}

}  // namespace shell
