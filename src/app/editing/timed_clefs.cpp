#include "app/editing/timed_clefs.h"

#include <algorithm>
#include <numeric>

#include "engine/records/tags.h"
#include "engine/score/cells.h"
#include "engine/score/pickup.h"
#include "engine/store/others.h"

namespace {

// The first one stands at the measure's start.
std::vector<CLEFENUM> load_clefs(const GFHOLD& cell) {
    std::vector<CLEFENUM> clefs;
    for (CLEFENUM clef; cell.GetMidMeasureClef(int16_t(clefs.size()), &clef);) clefs.push_back(clef);
    if (cell.flags & kCellHasClefList) return clefs;
    CLEFENUM& only = clefs.emplace_back(CLEFENUM{.clef = cell.clef, .percent = cell.percent});
    only.SetClefMode(cell.GetClefMode());
    set_bits(only.flags, kClefChangeHidden, cell.flags & kCellClefHidden);
    return clefs;
}

void save_clefs(int16_t staff, int16_t measure, const std::vector<CLEFENUM>& clefs, bool changes) {
    GFHOLD cell(staff, measure);
    cell.DeleteClefList();
    const uint16_t list =
        clefs.size() > 1 ? GetNewOthersCmper(kClefListTag, 1, INT16_MAX, true) : uint16_t(0);
    if (list) SaveAllOthers(kClefListTag, list, clefs.data(), int(clefs.size()));
    set_bits(cell.flags, kCellHasClefList, list != 0);
    cell.clef = list ? int16_t(list) : clefs[0].clef;
    cell.percent = clefs[0].percent;
    cell.SetClefMode(clefs[0].GetClefMode());
    set_bits(cell.flags, kCellClefHidden, clefs[0].flags & kClefChangeHidden);
    if (changes || cell.CountLayers())
        cell.SaveGFHOLD(staff, measure);
    else
        GFHOLD::DeleteGFHOLD(staff, measure);
}

}  // namespace

TimedClefs::TimedClefs(int16_t staff, int16_t first, int16_t last)
    : staff_(staff), first_(first), clef_before_(GetCurrentClef(staff, int16_t(first - 1), ODU::max())) {
    int16_t in_force = clef_before_;
    GFHOLD cell;
    for (int16_t measure = first; measure <= last; ++measure) {
        if (!cell.LoadGFHOLD(staff, measure)) continue;
        for (const CLEFENUM& clef : load_clefs(cell)) {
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
        save_clefs(staff_, measure++, clefs, next != first_change);
        start += length;
    }
}
