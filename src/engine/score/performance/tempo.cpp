#include "engine/score/performance/tempo.h"

#include "engine/records/far_limits.h"
#include "engine/records/tags.h"
#include "engine/score/time/regions.h"
#include "engine/store/notices.h"
#include "engine/store/tables/others.h"
#include "engine/utility/files/byte_order.h"

namespace {

bool tell_of_tempo(bool changed) {
    if (changed) notices::times_changed(false);
    return changed;
}

}  // namespace

int32_t TempoDef::GetRatio(int16_t units) const {
    if (is_relative() || timeUnits == 0 || units == 0) return ratio;
    return saturated<int32_t>(int64_t(ratio) * timeUnits / units);
}

bool TempoDef::LoadTempoDef(int16_t measure, int16_t inci) {
    const bool found = LoadOther(kTempoTag, uint16_t(measure), inci, this);
    position = within_limits(position);
    return found;
}

int16_t TempoDef::SaveTempoDef(int16_t measure, int16_t inci) const {
    if (inci < 0)
        inci = CreateOther(kTempoTag, uint16_t(measure), this);
    else if (!SaveOther(kTempoTag, uint16_t(measure), inci, this))
        inci = -1;
    tell_of_tempo(true);
    return inci;
}

int16_t TempoDef::InsertTempoDef(int16_t measure) const {
    TempoDef there;
    for (int16_t inci = 0; there.LoadTempoDef(measure, inci); ++inci) {
        if (position == there.position) return SaveTempoDef(measure, inci);
        if (position < there.position)
            return tell_of_tempo(InsertOther(kTempoTag, uint16_t(measure), inci, this)) ? inci : -1;
    }
    return SaveTempoDef(measure, -1);
}

bool TempoDef::Delete(int16_t measure) {
    return tell_of_tempo(Count(measure) && DeleteOthersMultiple(kTempoTag, uint16_t(measure)));
}

bool TempoDef::Delete(int16_t measure, int16_t inci) {
    return tell_of_tempo(DeleteOther(kTempoTag, uint16_t(measure), inci));
}

bool TempoDef::Delete(const TMXREGION& region) {
    bool any = false;
    for (const int16_t measure : RegionMeasures(region))
        for (int16_t inci = Count(measure); inci-- > 0;)
            if (IsODUItemInMeasRange(region, measure, TempoDef(measure, inci).position))
                any |= DeleteOther(kTempoTag, uint16_t(measure), inci);
    return tell_of_tempo(any);
}

void TempoDef::DeleteAll() {
    SweepDeleteOthers(kTempoTag);
    tell_of_tempo(true);
}

bool TempoDef::Copy(int16_t from_measure, int16_t to_measure) {
    return tell_of_tempo(CopyOthers(kTempoTag, uint16_t(from_measure), uint16_t(to_measure)));
}

bool TempoDef::Sweep(int16_t& measure, int16_t& inci) {
    eOtherKey key{kTempoTag, uint16_t(measure), inci};
    if (!key.SweepOthers(kTempoTag)) return false;
    measure = int16_t(key.cmper), inci = key.inci;
    return true;
}

int16_t TempoDef::Count(int16_t measure) { return CountOtherIncis(kTempoTag, uint16_t(measure)); }

void TempoDef::ReverseBytes() {
    position.value = reversed_bytes(position.value);
    ratio = reversed_bytes(ratio);
    timeUnits = reversed_bytes(timeUnits);
    flags = reversed_bytes(flags);
}
