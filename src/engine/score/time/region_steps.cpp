#include "engine/score/time/region_steps.h"

#include <algorithm>
#include <set>

#include "engine/score/frames/frame.h"
#include "engine/score/frames/layers.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/regions.h"

namespace {

// Where entries start in a measure, on all staves of the region and in all layers.
std::set<ODU> entry_positions(const TMXREGION& region, int16_t measure) {
    std::set<ODU> positions;
    TGRAF frame;
    for (const int16_t staff : RegionStaves(region))
        for (int16_t layer = 0; layer < kLayers; ++layer)
            if (frame.fetch_GHFRAME(staff, measure, layer, true))
                for (int16_t i = 0; i < frame.CountEntries(); ++i) positions.insert(frame.entry(i)->elldur);
    return positions;
}

// The start of the measure when there is none.
ODU entry_before(const TMXREGION& region, int16_t measure, ODU position) {
    const std::set<ODU> positions = entry_positions(region, measure);
    const auto at = positions.lower_bound(position);
    return at == positions.begin() ? GetMeasureStart(measure) : *std::prev(at);
}

// kMeasureEnd when there is none.
ODU entry_after(const TMXREGION& region, int16_t measure, ODU position) {
    const std::set<ODU> positions = entry_positions(region, measure);
    const auto at = positions.upper_bound(position);
    return at == positions.end() ? kMeasureEnd : *at;
}

bool starts_at_barline(const TMXREGION& region) {
    return region.start.odu <= GetMeasureStart(region.start.measure);
}

}  // namespace

void ExtendUp(TMXREGION& region, int16_t staves) {
    region.start.slot = int16_t(std::max(region.start.slot - staves, 1));
}

int16_t ExtendDown(TMXREGION& region, int16_t staves) {
    return region.end.slot =
               int16_t(std::min<int>(region.end.slot + staves, CountInstruments(region.start.list)));
}

void ContractFromTop(TMXREGION& region) {
    if (region.start.slot != region.end.slot) {
        ++region.start.slot;
    } else if (region.end.slot < CountInstruments(region.start.list)) {
        ExtendDown(region, 1);
        region.verticalAnchor = kMovesEnd;
    }
}

void ContractFromBottom(TMXREGION& region) {
    if (region.start.slot != region.end.slot) {
        --region.end.slot;
    } else if (region.start.slot > 1) {
        ExtendUp(region, 1);
        region.verticalAnchor = kMovesStart;
    }
}

void ExtendLeft(TMXREGION& region, int16_t measures) {
    if (starts_at_barline(region))
        region.start.measure = int16_t(std::max(region.start.measure - measures, 1));
    region.start.odu = GetMeasureStart(region.start.measure);
}

void ExtendRight(TMXREGION& region, int16_t measures) {
    if (region.end.odu == kMeasureEnd)
        region.end.measure = int16_t(std::min<int>(region.end.measure + measures, CountMeasures()));
    region.end.odu = kMeasureEnd;
}

bool ContractFromLeft(TMXREGION& region, int16_t measures) {
    if (region.start.measure != region.end.measure) {
        region.start.measure = int16_t(std::min<int>(region.start.measure + measures, region.end.measure));
        region.start.odu = GetMeasureStart(region.start.measure);
        return true;
    }
    if (region.end.measure >= CountMeasures()) return false;
    ExtendRight(region, 1);
    region.horizontalAnchor = kMovesEnd;
    return true;
}

bool ContractFromRight(TMXREGION& region, int16_t measures) {
    if (region.start.measure != region.end.measure) {
        region.end.measure = int16_t(std::max<int>(region.end.measure - measures, region.start.measure));
        region.end.odu = kMeasureEnd;
        return true;
    }
    if (region.start.measure <= 1) return false;
    ExtendLeft(region, 1);
    region.horizontalAnchor = kMovesStart;
    return true;
}

bool ExtendLeftByOneEntry(TMXREGION& region) {
    TMXMUSICPOINT& start = region.start;
    if (starts_at_barline(region)) {
        if (start.measure <= 1) return false;
        --start.measure;
        start.odu = kMeasureEnd;
    }
    start.odu = entry_before(region, start.measure, start.odu);
    return true;
}

bool ExtendRightByOneEntry(TMXREGION& region) {
    TMXMUSICPOINT& end = region.end;
    if (end.odu == kMeasureEnd) {
        if (end.measure >= CountMeasures()) return false;
        ++end.measure;
        end.odu = 0;
    }
    // Times in tuplets are rounded: an entry one unit later is the same moment.
    const ODU next = entry_after(region, end.measure, std::min(end.odu, kMeasureEnd - 2) + 2);
    end.odu = next == kMeasureEnd ? next : next - 1;
    return true;
}

void ContractFromLeftByOneEntry(TMXREGION& region) {
    TMXMUSICPOINT& start = region.start;
    const ODU next = entry_after(region, start.measure, start.odu);
    if (start.measure == region.end.measure && next >= region.end.odu) {
        if (!ExtendRightByOneEntry(region)) return;
        region.horizontalAnchor = kMovesEnd;
    }
    start.odu = next;
    if (next == kMeasureEnd) ContractFromLeft(region, 1);
}

void ContractFromRightByOneEntry(TMXREGION& region) {
    TMXMUSICPOINT& end = region.end;
    const ODU last = entry_before(region, end.measure, end.odu);
    if (region.start.measure == end.measure && last - 1 <= region.start.odu) {
        if (!ExtendLeftByOneEntry(region)) return;
        region.horizontalAnchor = kMovesStart;
    }
    if (last > GetMeasureStart(end.measure))
        end.odu = last - 1;
    else
        ContractFromRight(region, 1);
}
