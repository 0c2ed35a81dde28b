#include "engine/files/conversion/staves/old_clefs.h"

#include <algorithm>

#include "engine/files/conversion/staves/measure_steps.h"
#include "engine/records/clef_chart.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/score/frames/cells.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"

void OldClefShifts::convert(int16_t tag, OldClef& clef) {
    if (tag == kFirstOldClefTag) {
        uses_shifts_ = clef.uses_shifts != 0;
        clef.uses_shifts = 0;
    }
    if (!uses_shifts_) clef.shift = 0;
}

void Convert380_ClefChart(Conversion&) {
    OldClefShifts shifts;
    for (int16_t tag = kFirstOldClefTag; tag <= kLastOldClefTag; ++tag) {
        OldClef clef;
        if (!LoadOther(tag, kOptionsCmper, 0, &clef)) continue;
        shifts.convert(tag, clef);
        SaveOther(tag, kOptionsCmper, 0, &clef);
    }
}

namespace {

constexpr int16_t kClefChartTag = 109;
constexpr int kClefsOfRelease6 = 16, kOldClefs = 8;

CLEFDEF clef_of(int16_t middle_c, uint16_t character, int16_t position, int shift) {
    constexpr int kHalfSpace = 12 * 64;  // OFIX
    return {middle_c, character, position, saturated<int16_t>(shift * kHalfSpace)};
}

}  // namespace

void ConvertClefs_TmxR6(Conversion&) {
    CLEFDEF chart[kClefsOfRelease6];
    std::copy_n(StdClefChart, kClefsOfRelease6, chart);
    for (int i = 0; i < kOldClefs; ++i) {
        OldClef old;
        if (LoadOther(int16_t(kFirstOldClefTag + i), kOptionsCmper, 0, &old))
            chart[i] = clef_of(old.middle_c, old.character, old.position, old.shift);
    }
    struct {
        int16_t middle_c;
        uint16_t character;
        int16_t position, shift;
    } more[kOldClefs];
    if (ExistOther(kClefChartTag, kOptionsCmper)) {
        LoadArrayFromOthers(kClefChartTag, kOptionsCmper, 0, more, sizeof more);
        for (int i = 0; i < kOldClefs; ++i)
            chart[kOldClefs + i] =
                clef_of(more[i].middle_c, more[i].character, more[i].position, more[i].shift);
    }
    SaveArrayToOthers(kClefChartTag, kOptionsCmper, 0, chart, sizeof chart);
    for (const int16_t tag : {kKeyFlatOctavesTag, kKeySharpOctavesTag})
        for (uint16_t clef = kOldClefs; clef < kClefsOfRelease6; ++clef) SweepDeleteDetails(tag, 0, clef);
}

// Two clefs for tablature.
void ConvertClefs_TmxR8a6(Conversion&) {
    CLEFDEF chart[kClefs];
    std::ranges::copy(StdClefChart, chart);
    if (ExistOther(kClefChartTag, kOptionsCmper))
        LoadArrayFromOthers(kClefChartTag, kOptionsCmper, 0, chart, kClefsOfRelease6 * sizeof(CLEFDEF));
    SaveArrayToOthers(kClefChartTag, kOptionsCmper, 0, chart, sizeof chart);
}

void CheckClefCorruption_TmxR8b5(Conversion&) { GFHOLD::CheckClefCorruption(true); }
