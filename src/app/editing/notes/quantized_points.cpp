#include "app/editing/notes/quantized_points.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

#include "app/shell/current_view.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/layers.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/time/regions.h"
#include "engine/score/time/time_signature.h"

namespace {

int64_t apart(ODU a, ODU b) { return std::abs(int64_t{a.value} - b.value); }

TIMESIG metre_at(const TMXMUSICPOINT& point) { return {GetInst(point), point.measure}; }

int16_t beat_at(const TIMESIG& metre, ODU position) {
    return std::min(metre.FindBeat(position), int16_t(metre.CountBeats() - 1));
}

// Quarters of a beat, sixths of a dotted one; every other one for music that starts on those itself.
ODU on_grid(const TIMESIG& metre, ODU position, ODU beat_offset) {
    const int16_t beat = beat_at(metre, position);
    const int steps = metre.IsCompound() ? 6 : 4;
    const ODU step = std::max(ODU(metre.GetBeatDuration(beat).value / steps), ODU(1));
    ODU grid = metre.GetBeatStart(beat);
    if (beat_offset.value % step.value != 0) return grid + beat_offset;
    const bool coarse = beat_offset.value % (2 * step.value) == 0;
    for (int i = 0; i < steps; ++i, grid += step)
        if (!(coarse && i % 2 == 1) && apart(position, grid) < apart(position, grid + step)) break;
    return grid;
}

void cross_barline(TMXMUSICPOINT_TYPE type, TMXMUSICPOINT& point, ODU duration) {
    if (point.odu >= duration) {
        point.odu = type == kEndPoint ? kMeasureEnd : ODU(0);
        if (type != kEndPoint) ++point.measure;
    } else if (type == kEndPoint && point.odu == 0 && point.measure > 1) {
        --point.measure;
        point.odu = kMeasureEnd;
    }
}

// The beats that a region of one measure touches.
TMXREGION enclosing_beats(TMXREGION region) {
    const TIMESIG metre = metre_at(region.start);
    const int16_t first = beat_at(metre, region.start.odu);
    const int16_t last = std::max(first, beat_at(metre, region.end.odu - 1));
    region.start.odu = metre.GetBeatStart(first);
    region.end.odu = last + 1 < metre.CountBeats() ? metre.GetBeatStart(int16_t(last + 1)) - 1 : kMeasureEnd;
    return region;
}

}  // namespace

void QuantizeMusicRegion(TMXMUSICPOINT& point, TMXMUSICPOINT_TYPE type, bool snap) {
    const int16_t staff = GetInst(point);
    if (!staff) return;
    std::optional<ODU> next;
    ODU latest_start, latest_end;
    TGRAF frame;
    for (int16_t layer = 0; layer < kLayers; ++layer) {
        if (GetShowCurrentLayerOnly() && layer != GetCurrentLayer()) continue;
        if (!frame.fetch_GHFRAME(staff, point.measure, layer, true)) continue;
        for (int16_t i = 0; i < frame.CountEntries(); ++i) {
            const auto& entry = *frame.entry(i);
            if (entry.elldur == point.odu) return;
            if (entry.elldur > point.odu) {
                next = std::min(next.value_or(kMeasureEnd), entry.elldur);
            } else {
                latest_start = std::max(latest_start, entry.elldur);
                latest_end = std::max(latest_end, entry.end());
            }
        }
    }
    point.odu = type == kStartPoint && snap ? latest_start : next.value_or(latest_end);
}

void DoQuantizePoint(TMXMUSICPOINT_TYPE type, TMXMUSICPOINT& point, ODU beat_offset, bool snap) {
    if (type == kEndPoint && point.odu == kMeasureEnd) return;
    const TIMESIG metre = metre_at(point);
    const ODU wanted = point.odu = std::min(point.odu, metre.CalcTotalDuration());
    const bool snaps_end = snap && type == kEndPoint;

    QuantizeMusicRegion(point, type, snap);
    if (snaps_end && point.odu < wanted) point.odu = kMeasureEnd;
    ODU grid = on_grid(metre, wanted, beat_offset);
    if (snaps_end) grid += metre.GetBeatDuration(beat_at(metre, wanted));
    if (apart(grid, wanted) < apart(point.odu, wanted)) point.odu = grid;
    cross_barline(type, point, metre.CalcTotalDuration());
}

void DoQuantizeEndPoints(TMXREGION& region) {
    if (region.IsOrvenaRegionEmpty() || IsFullMeasureSelection(region)) return;
    const TMXREGION given = region;
    DoQuantizePoint(kStartPoint, region.start, 0, false);
    DoQuantizePoint(kEndPoint, region.end, 0, false);
    if (std::pair(region.start.measure, region.start.odu) >= std::pair(region.end.measure, region.end.odu))
        region = given.start.measure == given.end.measure ? enclosing_beats(given) : TMXREGION();
    else if (region.end.odu != kMeasureEnd)
        region.end.odu -= 1;
}

int16_t GetEndMeasure(int16_t measure) {
    MULTIMEASREST rest;
    if (GetTmxView() != kPageView || !rest.Load(measure)) return measure;
    return std::max(measure, std::min(int16_t(rest.endMeasure - 1), CountMeasures()));
}

void FixStartOfMMRests(TMXREGION& region) {
    if (GetTmxView() == kPageView && MULTIMEASREST::Exist(region.start.measure))
        region.start.odu = GetMeasureStart(region.start.measure);
}
