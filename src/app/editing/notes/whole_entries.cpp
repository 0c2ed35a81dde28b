#include "app/editing/notes/whole_entries.h"

#include <algorithm>

#include "app/editing/mass_edit.h"
#include "app/editing/notes/rests.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/time/time_signature.h"

namespace {

using Layers = std::vector<int16_t>;

void add_half_beats(std::vector<ODU>& places, const TIMESIG& metre) {
    for (int16_t beat = 0; beat < metre.CountBeats(); ++beat) {
        const ODU length = metre.GetBeatDuration(beat);
        const int parts = length.value % 3 == 0 ? 3 : 2;  // of a dotted one
        for (int i = 0; i < parts; ++i)
            places.push_back(metre.GetBeatStart(beat) + ODU(length.value * i / parts));
    }
}

// Where a region can begin and end in a measure. Rising, from the start of its music to its end.
std::vector<ODU> places_in(const TMXREGION& region, int16_t measure, const Layers& layers) {
    const TIMESIG metre(GetInst(region.start), measure);
    // A staff's own metre can be shorter than what a pickup leaves out.
    const ODU start = GetMeasureStart(measure), end = std::max(start, metre.CalcTotalDuration());
    std::vector<ODU> places;
    add_half_beats(places, metre);
    TGRAF frame;
    std::vector<ODU> of_entries{start, end};
    for (const int16_t staff : RegionStaves(region)) {
        for (const int16_t layer : layers) {
            if (!frame.fetch_GHFRAME(staff, measure, layer, true) || IsWholeMeasureRest(frame)) continue;
            for (int16_t i = 0; i < frame.CountEntries(); ++i) {
                const TENTRY& entry = *frame.entry(i);
                if (entry.IsGraceNote()) continue;
                std::erase_if(places, [&](ODU at) { return entry.elldur < at && at < entry.end(); });
                of_entries.insert(of_entries.end(), {entry.elldur, entry.end()});
            }
        }
    }
    places.insert(places.end(), of_entries.begin(), of_entries.end());
    std::erase_if(places, [=](ODU at) { return at < start || at > end; });
    std::ranges::sort(places);
    return places;
}

TMXREGION around(TMXREGION region, const TMXMUSICPOINT& point, const Layers& layers) {
    const std::vector<ODU> places = places_in(region, point.measure, layers);
    const auto next = std::ranges::upper_bound(places.begin() + 1, places.end() - 1, point.odu);
    region.start.measure = region.end.measure = point.measure;
    region.start.odu = *(next - 1);
    region.end.odu = *next == places.back() ? kMeasureEnd : *next - 1;
    return region;
}

// The next place at or behind a point; a measure's end is the start of the one behind.
void move_on(TMXMUSICPOINT& point, const TMXREGION& region, const Layers& layers) {
    const std::vector<ODU> places = places_in(region, point.measure, layers);
    const auto next = std::ranges::lower_bound(places.begin(), places.end() - 1, point.odu);
    point.odu = *next;
    if (point.odu == places.back()) point.odu = GetMeasureStart(++point.measure);
}

auto time_of(const TMXMUSICPOINT& point) { return std::pair(point.measure, point.odu); }

}  // namespace

void KeepEntriesWhole(TMXREGION& region) {
    if (region.IsOrvenaRegionEmpty()) return;
    const Layers layers = LayersWithin(Reach::kSelection);
    const TMXREGION given = region;
    move_on(region.start, given, layers);
    move_on(region.end, given, layers);
    if (time_of(region.start) >= time_of(region.end))
        region = around(given, given.start, layers);
    else if (region.end.odu <= GetMeasureStart(region.end.measure))
        --region.end.measure, region.end.odu = kMeasureEnd;
    else
        region.end.odu -= 1;
}

TMXREGION EntryAt(const TMXMUSICPOINT& point, int16_t layer) {
    return around({point, point}, point, layer < 0 ? LayersWithin(Reach::kSelection) : Layers{layer});
}
