#include "app/setup/parts/part_spacing.h"

#include <vector>

#include "engine/layout/spacing/spacing.h"
#include "engine/score/measures/beat_chart.h"
#include "engine/score/measures/measure.h"
#include "engine/score/time/regions.h"
#include "engine/store/options/option_variables.h"

namespace {

void space_as_in_score(int16_t measure) {
    MSPEC ours(measure), scores;
    BEATCHARTCONTROL control;
    std::vector<BEATCHART> beats;
    {
        const StCurrentPart score(0);
        scores.LoadMSPEC(measure);
        control.LoadBeatChartControl(measure);
        for (BEATCHART beat; beat.LoadBeatChart(measure, int16_t(beats.size() + 1));) beats.push_back(beat);
    }
    if (!ours.measure || !scores.measure) return;
    DeleteBeatChart(measure);
    if (scores.uses_beat_chart()) {
        control.SaveBeatChartControl(measure);
        for (size_t i = 0; i < beats.size(); ++i) beats[i].SaveBeatChart(measure, int16_t(i + 1));
    }
    ours.width = scores.width;
    ours.set_positioning(scores.positioning());
    ours.SaveMSPEC();
}

}  // namespace

void SpaceWholePart(MusicSpacingOptions how) {
    SpaceStaleMeasures();  // else the layout would do it, in its own way
    const int16_t last = CountMeasures();
    const TMXREGION all = MakeStackRegion(kScoreStaves, 1, last);
    if (how == kSpacedByNotes) ApplyNoteSpacing(DefaultLayoutOptions, all);
    if (how == kSpacedByBeats) ApplyBeatSpacing(DefaultLayoutOptions, all);
    for (int16_t measure = 1; measure <= last; ++measure) {
        if (how == kSpacedAsInScore) space_as_in_score(measure);
        if (how == kSpacedByTime) SpaceMeasureByTime(measure, DefaultLayoutOptions);
    }
}
