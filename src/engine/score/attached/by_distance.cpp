#include "engine/score/attached/by_distance.h"

#include "engine/score/measures/beat_chart.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/store/record_kinds.h"
#include "engine/store/tables/details.h"

void DeleteByDistance(int16_t tag, int16_t staff, int16_t measure, ODU start, ODU end) {
    const RecordKind& kind = KindOf(tag);
    const int incis = int(kind.takes);
    eDetailKey key{tag, uint16_t(staff), uint16_t(measure), 0};
    if (start == 0 && end == ODU::max()) DeleteDetailsMultiple(tag, key.cmper1, key.cmper2);
    for (DETAILBLOCK first; LoadDetail(key, &first);) {
        const OVPU distance(int16_t(first.words[kind.place.word]));
        ODU time = OvpuToOdu(OVPU(MSPEC(measure).width), distance, staff, measure, kAlsoBeforeMeasure);
        if (time < 0) time = GetMeasureStart(measure);
        if (time >= start && time <= end)
            for (int i = 0; i < incis; ++i) DeleteDetail(tag, key.cmper1, key.cmper2, key.inci);
        else if (key.inci <= kMaxIncis - incis)
            key.inci = int16_t(key.inci + incis);
        else
            break;
    }
}
