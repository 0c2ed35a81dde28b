#include "app/tools/repeats/ending_height.h"

#include <algorithm>

#include "engine/engraving/measuring.h"
#include "engine/engraving/staff_frames.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/records/staff_lists.h"
#include "engine/reports/drawing_state.h"
#include "engine/score/frames/cells.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/staves/staff.h"
#include "engine/score/time/regions.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/options/option_variables.h"

namespace {

// Of notes, stems, beams and marks, above the top line.
OVPU height_of_music(int16_t staff, int16_t measure) {
    GFHOLD stored;
    if (!stored.LoadGFHOLD(staff, measure)) return 0;
    STAFFRANGELIST definitions;
    definitions.LoadStaffRangeList(staff, measure);
    const STAFFSPEC& definition = definitions.GetStaffSpec(0);
    if (definition.has(kStaffIsHidden) || definition.has(kStaffRepeatsOnlyForced)) return 0;

    const MeasuringScope measuring;
    const StPercussion percussion(definition);
    const MSPEC record(measure);
    const EKeySig key(staff, measure, &definition);
    const TIMESIG metre(staff, measure, &record, &definition);
    const OVPU width(record.width);
    STGRAF frames(staff, 0, measure);
    const uint16_t used = frames.PrepTgrafsForDrawing(
        stored, definitions, key, metre, {.width = width, .naturalWidth = width, .allLayers = true});
    ORVENASTATE state;
    state.staff = staff, state.measure = measure;
    EOBJDATA drawn;
    drawn.StartOrvenaObject(kObjectRepeat);
    for (; frames.layer < kLayers; state.layer = ++frames.layer)
        if (used & 1 << frames.layer)
            frames.mdraw(kPassArticulations | kPassWithoutReports, state, metre, key);
    drawn.EndOrvenaObject();
    const EBOUNDRECT bounds = drawn.GetBoundRect();
    return IsEmpty(bounds) ? OVPU(0) : to_ovpu(bounds.top) - definition.GetStaffTopOVPU(0);
}

}  // namespace

int16_t RaiseOfEnding(int16_t first, int16_t last, bool top_staff_only) {
    constexpr OVPU kGap = 12, kMost = 480;
    const OVPU foot_of_number = uRepeatBracketHeight - uRepeatBracketHookLen + uRepeatBracketTextVPos;
    const TMXREGION region = MakeStackRegion(kScoreStaves, first, last);
    OVPU raise = 0;
    for (const int16_t staff : RegionStaves(region)) {
        for (const int16_t measure : RegionMeasures(region))
            raise = std::max(raise, height_of_music(staff, measure) + kGap - foot_of_number);
        if (top_staff_only) break;
    }
    return int16_t(std::min(raise, kMost).value);
}
