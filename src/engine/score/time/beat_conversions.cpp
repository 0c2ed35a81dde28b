#include <algorithm>

#include "engine/records/far_limits.h"
#include "engine/records/rounding.h"
#include "engine/score/asks.h"
#include "engine/score/measures/beat_chart.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pages/separations.h"
#include "engine/store/options/option_variables.h"

MusicScale::MusicScale(int16_t measure, uint16_t mode, OVPU width) : width(width) {
    BEATCHARTCONTROL control;
    if (!measure || (mode != kPositionByBeats && mode != kPositionByNotes)) return;
    if (!GetBeatChartControl(measure, control) || !control.chartDuration) return;
    BEATCHARTSTUFF::InitBeatChartArrayWidth(measure, width);
    chartDuration = ODU(control.chartDuration);
    beats = GetBeatChartArrayBase(0);
    count = GetBeatChartArraySize(0);
}

OVPU MusicScale::place(ODU position, ODU duration) const {
    if (!has_chart())
        return within_limits(duration == 0 ? OVPU(position.value)
                                           : scaled(width, position.value, duration.value));
    if (duration != 0) position = scaled(position, chartDuration.value, duration.value);
    position = within_limits(position);
    int i = count - 1;
    while (i >= 0 && start(i) > position) --i;
    if (i < 0) return 0;
    const bool last = i == count - 1;
    const ODU end = last ? chartDuration : start(i + 1);
    const OVPU left = beats[i].posStart, right = last ? width : beats[i].posEnd;
    return left + within_limits(scaled(right - left, (position - start(i)).value, (end - start(i)).value));
}

namespace {

ODU time_in_chart(const MusicScale& chart, int16_t measure, OVPU place, OVPU width, ODU duration) {
    int i = 0;
    while (i < chart.count - 1 && chart.beats[i].posEnd <= place) ++i;
    const ODU start = chart.start(i), end = i < chart.count - 1 ? chart.start(i + 1) : duration;
    const OVPU left = chart.beats[i].posStart;
    if (place < left) {
        const bool first = start == 0 || start == duration - GetPickupValue(measure);
        return first ? ODU((place - left).value) : start;
    }
    const OVPU right = place < chart.beats[i].posEnd ? chart.beats[i].posEnd : width;
    return start + scaled(end - start, (place - left).value, (right - left).value);
}

}  // namespace

OVPU OduToOvpuExt(int16_t measure, ODU position, uint16_t mode, OVPU width, ODU duration, OVPU front,
                  uint16_t flags) {
    const ODU before = std::min(position, ODU(0));
    if (before < 0 && !(flags & kAlsoBeforeMeasure)) return 0;
    position -= before;

    OVPU place = MusicScale(measure, mode, width).place(position, duration);
    if (!(flags & kFromMusicStart)) place += front;
    return place + OVPU(before.value);
}

OVPU OduToOvpu(int16_t, int16_t measure, ODU position, int16_t system, uint16_t flags) {
    const MSPEC record(measure);
    if (!record.measure) return 0;
    OVPU width = GetDrawnMeasureWidth(measure, system);
    if (width == 0) width = OVPU(record.width);
    const OVPU front(GetFrontMusicSepar(DefMusSepar, record)), back(GetBackMusicSepar(DefMusSepar, record));
    const uint16_t mode = flags & kByTimeOnly ? kPositionByTime : record.positioning();
    return OduToOvpuExt(measure, position, mode, std::max(width - back - front, OVPU(0)),
                        record.GetMeasureDuration(), front, flags);
}

ODU OvpuToOduExt(OVPU width, OVPU position, int16_t measure, uint16_t flags, uint16_t mode, ODU duration,
                 OVPU front, OVPU back) {
    if (duration == 0) return 0;
    if (!(flags & kFromMusicStart)) {
        position -= front;
        width = std::max(width - front - back, OVPU(0));
    }
    if (position < 0 && !(flags & kAlsoBeforeMeasure)) return 0;

    if (const MusicScale chart(flags & kByTimeOnly ? int16_t(0) : measure, mode, width); chart.has_chart()) {
        const ODU time = time_in_chart(chart, measure, position, width, chart.chartDuration);
        return time > 0 ? scaled(time, duration.value, chart.chartDuration.value) : time;
    }
    if (position <= 0 || width == 0) return ODU(position.value);
    return scaled(duration, position.value, width.value);
}

ODU OvpuToOdu(OVPU width, OVPU position, int16_t, int16_t measure, uint16_t flags) {
    const MSPEC record(measure);
    if (!record.measure) return 0;
    return OvpuToOduExt(width, position, measure, flags, record.positioning(), record.GetMeasureDuration(),
                        OVPU(GetFrontMusicSepar(DefMusSepar, record)),
                        OVPU(GetBackMusicSepar(DefMusSepar, record)));
}
