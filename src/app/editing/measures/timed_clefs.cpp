#include "app/editing/measures/timed_clefs.h"

#include <algorithm>
#include <numeric>

#include "engine/records/measure_data.h"
#include "engine/score/frames/cells.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pitch/clef_changes.h"

TimedClefs::TimedClefs(int16_t staff, int16_t first, int16_t last)
    : staff_(staff), first_(first), clef_before_(GetCurrentClef(staff, int16_t(first - 1), ODU::max())) {
    int16_t in_force = clef_before_;
    for (int16_t measure = first; measure <= std::min(last, kMostMeasures); ++measure) {
        if (!GFHOLD::ExistGFHOLD(staff, measure)) continue;
        for (const CLEFENUM& clef : LoadClefs(staff, measure)) {
            if (clef.clef == in_force && clef.GetClefMode() == kClefWhenChanged) continue;
            in_force = clef.clef;
            changes_.push_back({size_t(measure - first),
                                std::max(ODU(clef.position) - GetMeasureStart(measure), ODU(0)), clef});
        }
    }
}

void TimedClefs::save(std::span<const ODU> old_lengths, std::span<const ODU> new_lengths) const {
    if (changes_.empty()) return;
    const auto time_of = [&](const Change& change) {
        return std::accumulate(old_lengths.begin(), old_lengths.begin() + ptrdiff_t(change.measure),
                               std::min(change.time, old_lengths[change.measure]));
    };
    auto next = changes_.begin();
    int16_t in_force = clef_before_, measure = first_;
    ODU start;
    for (const ODU length : new_lengths) {
        std::vector<CLEFENUM> clefs{{.clef = in_force, .percent = GFHOLD().percent}};
        const auto first_change = next;
        for (; next != changes_.end() && time_of(*next) < start + length; ++next) {
            const ODU time = time_of(*next) - start;
            CLEFENUM clef = next->clef;
            clef.position = int16_t(time > 0 ? time + GetMeasureStart(measure) : time);
            if (clefs.back().position == clef.position) clefs.pop_back();
            clefs.push_back(clef);
            in_force = clef.clef;
        }
        SaveClefs(staff_, measure++, clefs, next != first_change);
        start += length;
    }
}
