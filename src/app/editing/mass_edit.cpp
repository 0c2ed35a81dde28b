#include "app/editing/mass_edit.h"

#include <algorithm>

#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/current_document.h"
#include "engine/utility/abort.h"

std::vector<int16_t> StavesWithin(const TMXREGION& region, Reach reach) {
    return reach == Reach::kEverything ? AllStaves() : RegionStaves(region);
}

std::vector<int16_t> LayersWithin(Reach reach) {
    if (reach == Reach::kSelection && GetShowCurrentLayerOnly()) return {GetCurrentLayer()};
    return {0, 1, 2, 3};
}

bool CoversAllStaves(const TMXREGION& region) {
    const std::vector<int16_t> selected = RegionStaves(region);
    const StCurrentPart score(0);
    return IsFullMeasureSelection(region) &&
           std::ranges::all_of(RegionStaves(MakeStackRegion(kScoreStaves, 1, 1)),
                               [&](int16_t staff) { return std::ranges::count(selected, staff) > 0; });
}

bool IsMirror(int16_t staff, int16_t measure) { return GFHOLD(staff, measure).flags & kMirrorCell; }

void SaveFrame(TGRAF& frame, int16_t staff, int16_t measure, int16_t layer) {
    frame.SaveTGRAF(staff, measure, layer, nullptr, kCheckTieEnds, false, false, true);
}

void ChangeFrames(const TMXREGION& region, int16_t layer,
                  const std::function<bool(TGRAF&, const FramePlace&)>& change) {
    const std::vector<int16_t> staves = RegionStaves(region);
    TGRAF frame;
    for (const int16_t measure : RegionMeasures(region))
        for (const int16_t staff : staves)
            if (frame.fetch_GHFRAME(staff, measure, layer) &&
                change(frame, {staff, measure, layer, RegionSpan(region, measure)}))
                SaveFrame(frame, staff, measure, layer);
}

Progress::Progress(const TMXREGION& region, int32_t steps) {
    report_.StartMassEdit(
        &region, steps ? steps : int32_t(RegionStaves(region).size() * RegionMeasures(region).size()));
}

bool Progress::step(int16_t staff, int16_t measure) {
    return report_.EditProgress(kAbortByKeys, 1, staff, measure);
}
