#include "engine/score/time/regions.h"

#include <algorithm>
#include <utility>

#include "engine/records/tags.h"
#include "engine/score/measures/beat_chart.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/tables/keys.h"

namespace {

bool is_set_or_zero(const TMXMUSICPOINT& point) {
    return point == TMXMUSICPOINT() || (point.measure && point.slot);
}

bool holds_measure(const TMXREGION& region, int16_t measure) {
    return region.start.measure &&
           (!measure || (region.start.measure <= measure && measure <= region.end.measure));
}

bool holds_slot(const TMXREGION& region, int16_t slot) {
    const auto [top, bottom] = std::minmax(region.start.slot, region.end.slot);
    return top && top <= slot && slot <= bottom;
}

// Backwards when the copy lies behind its source.
std::vector<CopyPair> pair_up(int first, int last, int destination) {
    std::vector<CopyPair> pairs;
    for (int i = first; i <= last && destination + i - first <= INT16_MAX; ++i)
        pairs.push_back({int16_t(i), int16_t(destination + i - first)});
    if (first < destination) std::ranges::reverse(pairs);
    return pairs;
}

}  // namespace

int16_t GetInst(const TMXMUSICPOINT& point) { return GetInstFromIUSlot(point.list, point.slot, kStaffTrack); }

TMXREGION MakeRegion(uint16_t list, int16_t start_staff, int16_t start_measure, ODU start_odu,
                     int16_t end_staff, int16_t end_measure, ODU end_odu) {
    return {{list, GetIUSlotFromInst(list, start_staff), start_measure, start_odu},
            {list, GetIUSlotFromInst(list, end_staff), end_measure, end_odu}};
}

TMXREGION MakeStackRegion(uint16_t list, int16_t first_measure, int16_t last_measure) {
    TMXREGION region{{list, 1, first_measure, GetMeasureStart(first_measure)},
                     {list, 1, last_measure, kMeasureEnd}};
    SetToStackSelection(region);
    return region;
}

void SetRegionToEntireDocument(TMXREGION& region, uint16_t list, bool studio_staves) {
    region.start = {list, int16_t(is_studio_list(list) && !studio_staves ? 2 : 1), 1, GetMeasureStart(1)};
    region.end = {list, CountInstruments(list), CountMeasures(), kMeasureEnd};
}

void CalcMusicRegion(TMXREGION& region, const TMXMUSICPOINT& start, ODU duration) {
    region.start = region.end = start;
    int64_t behind = int64_t(start.odu.value) + duration.value;
    for (int32_t length = 0;; ++region.end.measure) {
        if (MSPEC::Exist(region.end.measure))
            length = TIMESIG(GetInst(start), region.end.measure).CalcTotalDuration().value;
        if (!length || behind < length) break;
        if (behind == length || region.end.measure == kToTheEnd) {
            region.end.odu = kMeasureEnd;
            return;
        }
        behind -= length;
    }
    region.end.odu = ODU(std::max<int64_t>(behind - 1, 0));
}

void AddToRegion(TMXREGION& region, uint16_t list, int16_t staff, int16_t measure) {
    if (region.IsOrvenaRegionEmpty()) {
        region = MakeRegion(list, staff, measure, GetMeasureStart(measure), staff, measure, kMeasureEnd);
        return;
    }
    if (measure < region.start.measure)
        region.start.measure = measure, region.start.odu = GetMeasureStart(measure);
    if (measure > region.end.measure) region.end.measure = measure, region.end.odu = kMeasureEnd;
    if (const int16_t slot = GetIUSlotFromInst(list, staff, kStaffTrack)) {
        region.start.slot = std::min(region.start.slot, slot);
        region.end.slot = std::max(region.end.slot, slot);
    }
}

void NormalizeMusicRegion(TMXREGION& region) {
    if (!region.start.measure) return;
    region.end.list = region.start.list;
    if (MEASPOINT(region.start) > MEASPOINT(region.end)) std::swap(region.start, region.end);
    if (region.start.slot > region.end.slot) std::swap(region.start.slot, region.end.slot);
}

bool ForceFullMeasureSelection(TMXREGION& region) {
    if (region.IsOrvenaRegionEmpty() || IsFullMeasureSelection(region)) return false;
    region.start.odu = GetMeasureStart(region.start.measure);
    region.end.odu = kMeasureEnd;
    return true;
}

void SetToStackSelection(TMXREGION& region) {
    ForceFullMeasureSelection(region);
    region.start.slot = GetTopInstrumentSlot(region);
    region.end.slot = CountInstruments(region.start.list);
}

bool IntersectOrvenaRegion(TMXREGION& region, const TMXREGION& source, int16_t measure) {
    if (measure < source.start.measure || measure > source.end.measure) return false;
    region = source;
    if (std::exchange(region.start.measure, measure) != measure) region.start.odu = 0;
    if (std::exchange(region.end.measure, measure) != measure) region.end.odu = kMeasureEnd;
    return true;
}

void RemoveStudioOnlyStavesFromRegion(TMXREGION& region, bool convert) {
    if (region.IsOrvenaRegionEmpty() || region.start.list != kStudioStaves) return;
    const int16_t studio_slots = GetInstFromIUSlot(kStudioStaves, 2, kAudioTrack) ? 2 : 1;
    if (region.start.slot <= studio_slots && region.end.slot <= studio_slots) {
        region = TMXREGION();
        return;
    }
    for (TMXMUSICPOINT* point : {&region.start, &region.end}) {
        point->slot = std::max(point->slot, int16_t(studio_slots + 1));
        if (convert) point->list = kScoreStaves, point->slot -= studio_slots;
    }
}

bool IsOrvenaRegionValid(const TMXREGION& region) {
    return region.IsOrvenaRegionEmpty() ||
           (is_set_or_zero(region.start) && is_set_or_zero(region.end) && region.start != region.end &&
            region.start.list == region.end.list);
}

bool IsFullMeasureSelection(const TMXREGION& region) {
    return region.start.odu <= GetMeasureStart(region.start.measure) && region.end.odu == kMeasureEnd;
}

bool IsStackSelection(const TMXREGION& region) {
    return IsFullMeasureSelection(region) && region.start.slot == GetTopInstrumentSlot(region) &&
           region.end.slot == CountInstruments(region.start.list);
}

bool IsStackSelection(const TMXREGION& region, const TMXMUSICPOINT& drop) {
    if (!IsFullMeasureSelection(region) || drop.odu > GetMeasureStart(drop.measure)) return false;
    const TMXREGION stack = MakeStackRegion(drop.list, drop.measure, drop.measure);
    return stack.start.slot == drop.slot &&
           region.end.slot - region.start.slot >= stack.end.slot - stack.start.slot;
}

int16_t GetTopInstrumentSlot(const TMXREGION& region) {
    const uint16_t list = region.start.list;
    const int16_t first = is_studio_list(list) ? 2 : 1, last = CountInstruments(list);
    for (int16_t slot = first; slot <= last; ++slot)
        if (GetInstFromIUSlot(list, slot, kStaffTrack)) return slot;
    return first;
}

ODU CalcRegionDuration(const TMXREGION& region) { return MEASRANGE(region).CalcRangeDuration(); }

bool IsInRegion(const TMXREGION& region, int16_t staff, int16_t measure) {
    return holds_measure(region, measure) &&
           (!staff || holds_slot(region, GetIUSlotFromInst(region.start.list, staff, kStaffTrack)));
}

bool IsSlotMeasInRegion(const TMXREGION& region, int16_t slot, int16_t measure) {
    return holds_measure(region, measure) && (!slot || holds_slot(region, slot));
}

bool IsMusicPointInRegion(const TMXREGION& region, const TMXMUSICPOINT& point) {
    return region.start.measure && point.list == region.start.list && region.start.slot <= point.slot &&
           point.slot <= region.end.slot && MEASRANGE(region).IsInRange(MEASPOINT(point));
}

bool IsODUItemInMeasRange(const TMXREGION& region, int16_t measure, ODU position) {
    return RegionSpan(region, measure).holds(std::max(position, ODU(0)));
}

bool IsOVPUItemInMeasRange(const TMXREGION& region, OVPU width, int16_t measure, int16_t staff,
                           OVPU position) {
    return IsODUItemInMeasRange(region, measure,
                                OvpuToOdu(width, position, staff, measure, kAlsoBeforeMeasure));
}

bool set_ABSLOT(const TMXREGION& region, int16_t& first, int16_t& last) {
    first = region.start.slot ? region.start.slot : region.end.slot;
    last = region.end.slot ? region.end.slot : first;
    if (first > last) std::swap(first, last);
    return first != 0;
}

std::vector<int16_t> RegionStaves(const TMXREGION& region) {
    std::vector<int16_t> staves;
    int16_t first, last;
    if (!set_ABSLOT(region, first, last)) return staves;
    const IULIST list(region.start.list);
    for (int slot = first; slot <= std::min<int>(last, list.count()); ++slot)
        if (const int16_t staff = list.GetInstFromIUSlot(int16_t(slot), kStaffTrack)) staves.push_back(staff);
    return staves;
}

std::vector<int16_t> AllStaves() {
    std::vector<int16_t> staves;
    for (eOtherKey key; key.SweepOthers(kStaffTag); key.inci = kAfterLastInci)
        if (key.cmper && key.cmper <= INT16_MAX) staves.push_back(int16_t(key.cmper));
    return staves;
}

std::vector<int16_t> RegionMeasures(const TMXREGION& region) {
    std::vector<int16_t> measures;
    const int last = std::min(region.end.measure, CountMeasures());
    for (int measure = std::max<int>(region.start.measure, 1); measure <= last; ++measure)
        measures.push_back(int16_t(measure));
    return measures;
}

MeasureSpan RegionSpan(const TMXREGION& region, int16_t measure) {
    MeasureSpan span;
    if (measure == region.start.measure && region.start.odu > GetMeasureStart(measure))
        span.from = region.start.odu;
    if (measure == region.end.measure) span.to = region.end.odu;
    return span;
}

std::vector<CopyPair> PairStaves(const TMXREGION& region, const TMXMUSICPOINT& destination) {
    int16_t first, last;
    if (!set_ABSLOT(region, first, last) || !destination.slot) return {};
    std::vector<CopyPair> pairs = pair_up(first, last, destination.slot);
    for (CopyPair& pair : pairs)
        pair = {GetInstFromIUSlot(region.start.list, pair.from, kStaffTrack),
                GetInstFromIUSlot(destination.list, pair.to, kStaffTrack)};
    std::erase_if(pairs, [](const CopyPair& pair) { return !pair.from || !pair.to; });
    return pairs;
}

std::vector<CopyPair> PairMeasures(const TMXREGION& region, const TMXMUSICPOINT& destination) {
    if (region.start.measure < 1) return {};
    return pair_up(region.start.measure, std::min(region.end.measure, CountMeasures()), destination.measure);
}
