#include "app/editing/current_region.h"

#include <algorithm>

#include "app/shell/current_view.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/regions.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/parts/part_definition.h"

namespace {

TMXEDITREGION CurrentRegion;

int16_t current_part() { return CurrOrvenaDocClass::CurrentOrvenaPart; }

std::vector<int16_t> staves_in_part(const TMXREGION& region, int16_t part) {
    const StCurrentPart there(part);
    const IULIST list(region.start.list);
    std::vector<int16_t> staves;
    for (int slot = region.start.slot; slot <= std::min<int>(region.end.slot, list.count()); ++slot)
        staves.push_back(list.GetInstFromIUSlot(int16_t(slot)));
    return staves;
}

std::vector<TMXREGION> runs_in_view(const TMXREGION& region, int16_t part) {
    if (region.IsOrvenaRegionEmpty()) return {};
    if (part == current_part() || (current_part() && !KCPartDefinition::Exist(uint16_t(current_part()))))
        return {region};
    const std::vector<int16_t> staves = staves_in_part(region, part);
    const IULIST list(GetViewStaffList());
    std::vector<TMXREGION> runs;
    for (int16_t slot = 1; slot <= list.count(); ++slot) {
        if (!std::ranges::count(staves, list.GetInstFromIUSlot(slot))) continue;
        if (runs.empty() || runs.back().end.slot != slot - 1)
            runs.push_back({{GetViewStaffList(), slot, region.start.measure, region.start.odu}, {}});
        runs.back().end = {GetViewStaffList(), slot, region.end.measure, region.end.odu};
    }
    return runs;
}

// The selection as it is to be changed: made one of the current part first.
TMXREGION& own_region() {
    SetCurrentRegion(GetCurrentRegion(false));
    return CurrentRegion.region;
}

}  // namespace

uint16_t GetViewStaffList() { return GetTmxView() == kPageView ? curIUpage : curIUscroll; }

void SetCurrentRegion(const TMXREGION& region, int16_t part) {
    CurrentRegion = {part == kCurrentPart ? current_part() : part, region};
}
void SetCurrentRegionStart(const TMXMUSICPOINT& point) { own_region().start = point; }
void SetCurrentRegionEnd(const TMXMUSICPOINT& point) { own_region().end = point; }
void SetCurrentRegionToEntireDocument(bool studio_staves) {
    SetRegionToEntireDocument(own_region(), GetViewStaffList(), studio_staves);
}
void ClearCurrentRegion() { CurrentRegion.region = TMXREGION(); }

bool ForceCurrentRegionFullMeasureSelect() { return ForceFullMeasureSelection(CurrentRegion.region); }

void RemoveTempoTapStaffFromCurrentRegion(bool convert) {
    const StCurrentPart there(CurrentRegion.part);
    RemoveStudioOnlyStavesFromRegion(CurrentRegion.region, convert);
}

TMXREGION GetCurrentRegion(const TMXREGION& region, int16_t part) {
    const std::vector<TMXREGION> runs = runs_in_view(region, part);
    if (runs.empty()) return {};
    TMXREGION all = runs.front();
    all.end = runs.back().end;
    return all;
}

TMXREGION GetCurrentRegion(bool as_stored) {
    return as_stored ? CurrentRegion.region : GetCurrentRegion(CurrentRegion.region, CurrentRegion.part);
}
std::vector<TMXREGION> GetCurrentRegionRuns() {
    return runs_in_view(CurrentRegion.region, CurrentRegion.part);
}
int16_t GetCurrentRegionPartID() { return CurrentRegion.part; }

bool IsCurrentRegionValid() {
    return IsOrvenaRegionValid(CurrentRegion.region) || IsOrvenaRegionValid(GetCurrentRegion(false));
}
bool IsCurrentRegionEmpty() { return GetCurrentRegion(false).IsOrvenaRegionEmpty(); }

TMXEDITREGION SaveCurrentRegion() { return CurrentRegion; }
void RestoreCurrentRegion(const TMXEDITREGION& saved) { CurrentRegion = saved; }
