#include "engine/layout/spacing/measure_metrics.h"

#include "engine/layout/spacing/leads.h"
#include "engine/score/measures/beat_chart.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/pages/separations.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr double kLeastPart = 0.6;  // of its width, for a measure without a chart

OVPU least_width(const MSPEC& record, OVPU width) {
    BEATCHARTCONTROL chart;
    if (!record.uses_beat_chart() || !chart.LoadBeatChartControl(record.measure) || !chart.chartDuration)
        return width * kLeastPart;
    return OVPU(GetFrontMusicSepar(DefMusSepar, record) + chart.minWidth +
                GetBackMusicSepar(DefMusSepar, record));
}

}  // namespace

MEASMETRICS GetMeasureMetrics(SSYSINFO& staves, int16_t measure, const MEASMETRICS* alike) {
    const MSPEC record(measure);
    MEASMETRICS metrics;
    if (MULTIMEASREST rest; rest.Load(measure)) {
        metrics.width = rest.width();
        metrics.minWidth = metrics.width / 2;
        metrics.next = rest.endMeasure;
        metrics.flags |= kIsMeasureRest;
    } else {
        metrics.width = OVPU(record.width > 0 ? record.width : kWidthOfNewMeasure);
        metrics.minWidth = least_width(record, metrics.width);
        metrics.next = int16_t(measure + 1);
        if (record.flags1 & kHasSplitPoints) metrics.flags |= kCanBeSplit;
    }
    if (record.flags2 & kSystemBreak) metrics.flags |= kBeginsSystem;
    if (record.flags3 & kPageBreak) metrics.flags |= kBeginsPage | kBeginsSystem;
    if (metrics.flags & kBeginsSystem && MSPEC(int16_t(measure - 1)).GetBarline(false) == kFinalBarline)
        metrics.flags |= kBeginsMovement;
    metrics.leadFirst = alike ? alike->leadFirst : GetLeadWidth(staves, measure, kLeadAtStart);
    if (metrics.flags & kCanBeSplit) metrics.leadContinued = GetLeadWidth(staves, measure, kLeadContinued);
    metrics.lead = alike ? alike->lead : GetLeadWidth(staves, measure, kLeadInside);
    metrics.tail = alike ? alike->tail : GetTailWidth(staves, measure);
    return metrics;
}
