#include "engine/layout/pages/fitting.h"

#include <algorithm>

#include "engine/layout/pages/locks.h"
#include "engine/records/bits.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/pages/systems.h"

namespace {

// What a group holds behind `last` becomes a group of its own.
void keep_locks_behind(int16_t last) {
    const auto behind = int16_t(last + 1);
    for (int16_t start = 0; FREEZMEAS::Sweep(start) && start <= last;)
        if (FREEZMEAS group(start); group.endMeasure > behind && !FREEZMEAS().Load(behind))
            group.Save(behind);
}

void unlock(int16_t first, int16_t last) {
    KillFrozenMeasures(first, last);
    BreakFitMusicGroup(first);
}

int end_of_run(int first, int last, const MeasureFit& fit) {
    int next = first;
    MULTIMEASREST rest;
    for (int count = std::max<int>(fit.perSystem, 1); count > 0 && next <= last; --count)
        next = fit.restsCountAsOne && rest.Load(int16_t(next)) ? std::max<int>(rest.endMeasure, next + 1)
                                                               : next + 1;
    int16_t end = 0;
    if (fit.keepsRestsWhole && FindMultiMeasureRests(int16_t(next - 1), int16_t(next - 1), nullptr, &end))
        next = std::max(next, end + 1);
    return std::min(next - 1, last);
}

}  // namespace

void FitMeasures(const MeasureFit& fit) {
    const int16_t first = std::max<int16_t>(fit.first, 1), last = std::min(fit.last, CountMeasures());
    if (first > last) return;
    if (fit.action != MeasureFit::kUnlock) keep_locks_behind(last);
    unlock(first, last);
    for (int start = first; fit.action != MeasureFit::kUnlock && start <= last;) {
        const int end = fit.action == MeasureFit::kOneSystem ? last : end_of_run(start, last, fit);
        CreateFitMusicGroup(int16_t(start), int16_t(end), {.clearBreaks = true});
        start = end + 1;
    }
}

void CreateFitMusicGroup(int16_t first, int16_t last, FitGroupOptions options) {
    MSPEC record;
    for (int measure = first + 1; measure <= last && record.LoadMSPEC(int16_t(measure)); ++measure) {
        if (options.clearBreaks && record.flags2 & kSystemBreak) {
            set_bits(record.flags2, kSystemBreak, false);
            record.SaveMSPEC();
        }
        if (record.flags3 & kPageBreak) last = int16_t(measure - 1);
    }
    if (options.replace) unlock(first, last);
    FREEZMEAS group;
    group.endMeasure = int16_t(last + 1);
    group.Save(first, options.lock);
}

void BreakFitMusicGroup(int16_t measure) {
    for (int16_t start = 0; FREEZMEAS::Sweep(start) && start < measure;)
        if (FREEZMEAS group(start); group.endMeasure > measure) {
            group.endMeasure = measure;
            group.Save(start);
        }
}

SystemRange FindSystemRange(int16_t first, int16_t last) {
    SystemRange range;
    if (SSPEC system; system.Load(FindSystem(first))) range.first = system.startMeasure;
    if (SSPEC system; system.Load(FindSystem(last))) range.last = int16_t(system.endMeasure - 1);
    return range;
}
