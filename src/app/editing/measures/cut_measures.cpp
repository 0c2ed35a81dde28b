#include "app/editing/measures/cut_measures.h"

#include "app/editing/measures/signatures.h"
#include "engine/score/measures/measure.h"
#include "engine/score/time/short_metre.h"

void CutShort(int16_t measure, ODU length) {
    MSPEC record(measure);
    const TIMESIG metre = record.GetTimeSig(), part = ShortMetre(metre, length);
    if (record.flags3 & kShowsOtherMetre)
        record.DeleteTimeSig();
    else
        record.SetDispTimeSig(metre);
    record.SetTimeSig(part);
    record.flags3 |= kShowsOtherMetre;
    record.SaveMSPEC();
}

int16_t WholeMeasureBeside(int16_t staff, int16_t measure) {
    const TIMESIG shown = GetShownTimeSig(staff, measure);
    const ODU whole = shown.CalcTotalDuration();
    if (TIMESIG(staff, measure).CalcTotalDuration() >= whole) return 0;
    for (const int beside : {measure - 1, measure + 1})
        if (const auto other = int16_t(beside); MSPEC::Exist(other) &&
                                                TIMESIG(staff, other).CalcTotalDuration() == whole &&
                                                GetShownTimeSig(staff, other).LooksLike(shown))
            return other;
    return 0;
}
