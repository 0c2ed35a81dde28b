#include "engine/score/pitch/clef_changes.h"

#include <algorithm>

#include "engine/records/tags.h"
#include "engine/score/frames/cells.h"
#include "engine/score/measures/measure.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/regions.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/others.h"

namespace {

constexpr ODU kLatestClef = INT16_MAX;  // in a measure: its record holds no later position

CLEFENUM plain_clef(int16_t clef, ODU position = 0) {
    return {.clef = clef, .position = int16_t(position), .percent = uEMCPERCENT};
}

// What is selected of a measure; open at its end when no music can follow.
MeasureSpan span_on_staff(const TMXREGION& region, int16_t staff, int16_t measure) {
    MeasureSpan span = RegionSpan(region, measure);
    if (span.to >= std::min(TIMESIG(staff, measure).CalcTotalDuration() - 1, kLatestClef))
        span.to = kMeasureEnd;
    return span;
}

bool was_moved(const CLEFENUM& clef) { return clef.horzOffset != CLEFENUM::kPlace || clef.vertOffset; }

// The place that somebody has given to the old one.
void keep_place(const CLEFENUM& old, CLEFENUM& clef) {
    if (was_moved(clef)) return;
    clef.horzOffset = old.horzOffset, clef.vertOffset = old.vertOffset;
    set_bits(clef.flags, kClefChangeHasHeight, old.flags & kClefChangeHasHeight);
}

// `clef` takes the place of all in the span; behind it the clef that was in force there goes on.
void replace_clefs(int16_t staff, int16_t measure, MeasureSpan span, CLEFENUM clef) {
    const std::vector<CLEFENUM> old = LoadClefs(staff, measure);
    std::vector<CLEFENUM> clefs;
    const auto add = [&clefs](const CLEFENUM& next) {
        if (clefs.empty() || clefs.back().clef != next.clef || next.GetClefMode() != kClefWhenChanged)
            clefs.push_back(next);
    };
    clef.position = int16_t(span.from);
    for (const CLEFENUM& before : old) {
        if (ODU(before.position) < span.from) add(before);
        if (before.position == clef.position) keep_place(before, clef);
    }
    add(clef);
    if (span.to != kMeasureEnd) {
        const ODU behind = span.to + 1;
        if (!std::ranges::count(old, int16_t(behind), &CLEFENUM::position))
            add(plain_clef(GetCurrentClef(staff, measure, behind), behind));
        for (const CLEFENUM& later : old)
            if (ODU(later.position) >= behind) add(later);
    }
    SaveClefs(staff, measure, clefs);
    if (STAFFSPEC definition; measure == 1 && span.from == 0 && definition.LoadStaffSpec(staff)) {
        definition.set_first_clef(clef.clef);
        definition.SaveStaffSpec(staff);
    }
}

// In a measure behind the one with the change; without a cell it follows by itself.
void carry_on(int16_t staff, int16_t measure, int16_t clef) {
    const CLEFENUM plain[] = {plain_clef(clef)};
    if (GFHOLD::ExistGFHOLD(staff, measure)) SaveClefs(staff, measure, plain, false);
}

void set_in_region(int16_t staff, const TMXREGION& region, const CLEFENUM& clef) {
    const int16_t first = region.start.measure, last = std::min(region.end.measure, CountMeasures());
    const auto behind = int16_t(last + 1);
    const CLEFENUM clef_behind[] = {plain_clef(GetCurrentClef(staff, behind, 0))};
    // From the end, which must still see the old clefs before it.
    for (int16_t measure = last; measure >= first; --measure) {
        const MeasureSpan span = span_on_staff(region, staff, measure);
        if (measure == first || !span.is_whole())
            replace_clefs(staff, measure, span, measure == first ? clef : plain_clef(clef.clef));
        else
            carry_on(staff, measure, clef.clef);
    }
    if (MSPEC::Exist(behind) && GetCurrentClef(staff, behind, 0) != clef_behind->clef)
        SaveClefs(staff, behind, clef_behind);
}

// Up to the first change behind a position.
MeasureSpan span_to_next_change(int16_t staff, int16_t measure, ODU from) {
    for (const CLEFENUM& clef : LoadClefs(staff, measure))
        if (ODU(clef.position) > from) return {from, ODU(clef.position - 1)};
    return {from};
}

int16_t set_to_next_change(int16_t staff, int16_t measure, ODU from, const CLEFENUM& clef) {
    const int16_t old = GetCurrentClef(staff, measure, from);
    MeasureSpan span = span_to_next_change(staff, measure, from);
    replace_clefs(staff, measure, span, clef);
    while (span.to == kMeasureEnd && MSPEC::Exist(++measure)) {
        if (!GFHOLD::ExistGFHOLD(staff, measure)) continue;
        if (GetCurrentClef(staff, measure, 0) != old) break;
        span = span_to_next_change(staff, measure, 0);
        replace_clefs(staff, measure, span, plain_clef(clef.clef));
    }
    return measure;
}

int16_t set_to_end(int16_t staff, int16_t measure, ODU from, const CLEFENUM& clef) {
    replace_clefs(staff, measure, {from}, clef);
    while (MSPEC::Exist(++measure)) carry_on(staff, measure, clef.clef);
    return measure;
}

}  // namespace

int16_t CreateClefChange(const TMXREGION& region, CLEFRANGE range, const CLEFENUM& wanted) {
    const int16_t first = region.start.measure;
    const ODU from = RegionSpan(region, first).from;
    if (!MSPEC::Exist(first) || from > kLatestClef) return first;
    CLEFENUM clef = wanted;
    set_bits(clef.flags, kClefChangeHasHeight, clef.vertOffset != 0);
    int16_t farthest = first;
    for (const int16_t staff : RegionStaves(region))
        if (range == kClefInRegion)
            set_in_region(staff, region, clef);
        else
            farthest = std::max(
                farthest, (range == kClefToEnd ? set_to_end : set_to_next_change)(staff, first, from, clef));
    return farthest;
}

std::vector<ClefChange> GetClefChanges(const TMXREGION& region) {
    constexpr int16_t kNoClef = -1;
    const int16_t first = region.start.measure;
    const ODU from = RegionSpan(region, first).from;
    std::vector<ClefChange> changes;
    for (const int16_t staff : RegionStaves(region)) {
        int16_t in_force = from > 0    ? GetCurrentClef(staff, first, from - 1)
                           : first > 1 ? GetCurrentClef(staff, int16_t(first - 1), kMeasureEnd)
                                       : kNoClef;
        for (const int16_t measure : RegionMeasures(region))
            for (const CLEFENUM& clef : LoadClefs(staff, measure))
                if (RegionSpan(region, measure).holds(ODU(clef.position)) && clef.clef != in_force) {
                    changes.push_back({staff, measure, clef});
                    in_force = clef.clef;
                }
    }
    return changes;
}

void CreateClefsWithChangeList(std::span<const ClefChange> changes, const TMXREGION& region) {
    for (const auto& [staff, measure, clef] : changes)
        CreateClefChange(MakeRegion(region.start.list, staff, measure, ODU(clef.position), staff,
                                    region.end.measure, region.end.odu),
                         kClefInRegion, clef);
}

bool LastClefDeleted(int16_t staff, int16_t measure) {
    const std::vector<CLEFENUM> clefs = LoadClefs(staff, measure);
    if (clefs.size() > 1) return false;
    if (GFHOLD(staff, measure).flags & kCellHasClefList) SaveClefs(staff, measure, clefs);
    return true;
}

int16_t GetStartingClef(uint16_t list) {
    CLEFENUM first;
    return LoadOther(kClefListTag, list, 0, &first) ? first.clef : int16_t(0);
}

std::vector<CLEFENUM> LoadClefs(int16_t staff, int16_t measure) {
    const GFHOLD cell(staff, measure);
    std::vector<CLEFENUM> clefs;
    for (CLEFENUM clef; cell.GetMidMeasureClef(int16_t(clefs.size()), &clef);) clefs.push_back(clef);
    if (!clefs.empty()) return clefs;
    CLEFENUM only{.clef = GetCurrentClef(staff, measure, 0), .percent = cell.percent};
    only.SetClefMode(cell.GetClefMode());
    set_bits(only.flags, kClefChangeHidden, cell.flags & kCellClefHidden);
    return {only};
}

void SaveClefs(int16_t staff, int16_t measure, std::span<const CLEFENUM> clefs, bool keep_cell) {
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
    if (keep_cell || cell.CountLayers())
        cell.SaveGFHOLD(staff, measure);
    else
        GFHOLD::DeleteGFHOLD(staff, measure);
}
