#include "engine/score/pitch/common_transpositions.h"

#include <algorithm>

int16_t GetInstTransOffset(STAFF_TRANSPOSITION transposition) {
    constexpr struct {
        int steps, key_change, alteration;
    } kCommon[] = {{0, 0, 0}, {2, -3, -1}, {1, 2, 0}, {8, 2, 0},  {-1, -2, 0}, {-2, 3, 1},
                   {5, 3, 0}, {12, 3, 0},  {4, 1, 0}, {3, -1, 0}, {7, 0, 0},   {-7, 0, 0}};
    const int16_t chromatic = transposition.chromatic();
    const auto found = std::ranges::find_if(kCommon, [&](const auto& common) {
        return transposition.is_chromatic() ? common.steps == interval_steps(chromatic) &&
                                                  common.alteration == interval_alteration(chromatic)
                                            : common.steps == transposition.interval() &&
                                                  common.key_change == transposition.key_change();
    });
    return int16_t(found - kCommon);
}
