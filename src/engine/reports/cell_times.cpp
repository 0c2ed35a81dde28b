#include <algorithm>

#include "engine/reports/cell.h"
#include "engine/score/measures/beat_chart.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/separations.h"
#include "engine/store/options/option_variables.h"

// Between time and place in a cell.

OVPU IMTRACKER::GetMusicWidth() const {
    const int separations =
        GetFrontMusicSepar(DefMusSepar, measure) + GetBackMusicSepar(DefMusSepar, measure);
    return std::max(width - OVPU(separations), OVPU(0));
}

ODU IMTRACKER::IMTStartODU() const {
    return splitStart == 0 ? ODU(0) : OvpuToOdu(OVPU(MSPEC(measure).width), splitStart, staff, measure, 0);
}
ODU IMTRACKER::IMTEndODU() const {
    const MSPEC record(measure);
    return splitEnd == 0 ? record.GetMeasureDuration()
                         : OvpuToOdu(OVPU(record.width), splitEnd, staff, measure, 0);
}

OVPU IMTRACKER::IMTOduToOvpu(ODU position, bool limit) const {
    if (limit) position = std::clamp(position, IMTStartODU(), std::max(IMTStartODU(), IMTEndODU()));
    if (splitStart == 0 && splitEnd == 0) return OduToOvpu(staff, measure, position, system, 0);
    const MSPEC record(measure);
    const OVPU front(GetFrontMusicSepar(DefMusSepar, record)), back(GetBackMusicSepar(DefMusSepar, record));
    OVPU x = OduToOvpuExt(measure, position, record.positioning(), OVPU(record.width) - front - back,
                          record.GetMeasureDuration(), 0, kFromMusicStart);
    if (splitStart != 0) x += front - splitStart;
    return OVPU(scaled(x.value, stretch ? stretch : 10000, 10000)) + front;
}
