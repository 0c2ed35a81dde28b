#include "engine/score/baselines.h"

#include <initializer_list>

#include "engine/store/details.h"

namespace {

constexpr int16_t kKinds = 9;  // of baselines; each has a tag for the piece and one for single systems

}  // namespace

void BASELINES::DeleteStaffBaselines(int16_t staff) {
    if (!staff) return;  // that would be those of the whole piece
    for (int16_t kind = 0; kind < kKinds; ++kind)
        for (const int16_t first : {int16_t(kChordBaselineTag), int16_t(kFirstSystemBaselineTag)})
            SweepDeleteDetails(int16_t(first + kind), 0, uint16_t(staff));
}
