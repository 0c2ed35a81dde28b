#include "engine/playback/time/tempo_map.h"

#include <algorithm>

void TempoMap::append(TempoMapItemType type, const PLAYBACK_STUFF& now) {
    if (items_.empty()) return;
    MeasPointAndPass place = items_.back().place;
    place.point.odu = now.LastODU - measure_start_;
    items_.push_back({place, now, type, now.LastRTUDouble});
}

void TempoMap::start_measure(int16_t measure, int16_t pass, const PLAYBACK_STUFF& now) {
    append(kMeasureEndItem, now);
    const MeasPointAndPass place{{measure, 0}, pass};
    measure_start_ = now.LastODU;
    starts_.emplace(place, items_.size());
    items_.push_back({place, now, kMeasureStartItem, now.LastRTUDouble});
}

void TempoMap::change_tempo(const PLAYBACK_STUFF& now) { append(kTempoChangeItem, now); }

const TempoMapItem* TempoMap::item_before(MeasPointAndPass place) const {
    const auto start = starts_.find({{place.point.measure, 0}, place.pass});
    if (start == starts_.end()) return nullptr;
    const TempoMapItem* item = &items_[start->second];
    while (item->type != kMeasureEndItem && item != &items_.back() &&
           item[1].place.point.odu < place.point.odu)
        ++item;
    return item;
}

std::optional<RTU> TempoMap::CalcRTU(MeasPointAndPass place) const {
    const TempoMapItem* item = item_before(place);
    if (!item) return {};
    const ODU further = item->type == kMeasureEndItem ? ODU() : place.point.odu - item->place.point.odu;
    return RTU(item->time + cvETtoRTdouble(further.value, item->tempo.ODUtoRTU));
}

std::optional<TempoRatios> TempoMap::tempo_before(MeasPointAndPass place) const {
    const TempoMapItem* item = item_before(place);
    return item ? std::optional(item->tempo) : std::nullopt;
}

std::optional<MeasPointAndPass> TempoMap::place_at(RTU time) const {
    if (items_.empty()) return {};
    // Times are told in whole milliseconds: a measure's own one must lead back to it.
    const auto after =
        std::ranges::upper_bound(items_, time, {}, [](const TempoMapItem& item) { return RTU(item.time); });
    auto found = after == items_.begin() ? after : after - 1;
    while (found->type == kTempoChangeItem && RTU(found[-1].time) == time) --found;
    const TempoMapItem& item = *found;
    MeasPointAndPass place = item.place;
    if (time > RTU(item.time))
        place.point.odu += ODU(cvRTtoETdouble(time.value - item.time, item.tempo.RTUtoODU));
    return place;
}
