#include "engine/engraving/placing.h"

#include <algorithm>

#include "engine/engraving/staff_frames.h"
#include "engine/score/beat_chart.h"
#include "engine/score/time_signature.h"
#include "engine/store/option_variables.h"

namespace {

OVPU limited(OVPU x) { return OVPU(saturated<int16_t>(x.value)); }

// Grace notes stand before the entry that they lead to, squeezed when there is no room.
void place_grace_notes(LTGRAF& frame, OVPU width) {
    for (int16_t i = 0; i < frame.CountEntries(); ++i) {
        if (!frame.entry(i)->IsGraceNote()) continue;
        const int16_t first = i;
        while (i < frame.CountEntries() && frame.entry(i)->IsGraceNote()) ++i;
        const std::vector<OVPU> offsets = GraceOffsets(frame, i);
        const TENTRY* main = frame.entry(i);
        const TENTRY* before = frame.entry(int16_t(first - 1));
        const OVPU end = main ? main->hpos : width;
        const OVPU room = end - (before ? before->hpos + kStaffSpace : -OVPU(DefMusSepar.frontMusic));
        const OVPU needed = offsets.empty() ? OVPU() : offsets[0];
        for (size_t g = 0; g < offsets.size(); ++g) {
            const OVPU offset = needed > room && needed > 0
                                    ? OVPU(scaled(offsets[g].value, std::max(room.value, 0), needed.value))
                                    : offsets[g];
            frame.entry(int16_t(size_t(first) + g))->hpos = limited(end - offset);
        }
    }
}

}  // namespace

void scale_pos(LTGRAF& frame, const MusicPlace& place, const TIMESIG& metre, bool evenly, MS_POSMODE mode,
               int16_t measure, bool manual_offsets) {
    const ODU total = evenly ? frame.CalcTotalElapsedDuration() : metre.CalcTotalDuration();
    const bool piece = place.from != OVPU::max();
    const OVPU natural = place.naturalWidth > 0 ? place.naturalWidth : place.width;
    for (int16_t i = 0; i < frame.CountEntries(); ++i) {
        TENTRY& entry = *frame.entry(i);
        OVPU x = total == 0 ? OVPU()
                            : OduToOvpuExt(measure, entry.elldur, mode, piece ? natural : place.width, total,
                                           0, kFromMusicStart);
        if (piece) x = OVPU(scaled((x - place.from).value, place.width.value, natural.value));
        entry.hpos = limited(x);
    }
    place_grace_notes(frame, place.width);
    if (!manual_offsets) return;
    for (int16_t i = 0; i < frame.CountEntries(); ++i) {
        TENTRY& entry = *frame.entry(i);
        const OVPU offset = ScaleManualPositioning
                                ? OVPU(scaled(entry.posOffset.value, place.width.value, natural.value))
                                : entry.posOffset;
        entry.hpos = limited(entry.hpos + offset);
    }
}

// As if all had plain heads and no accidentals.
std::vector<OVPU> GraceOffsets(const LTGRAF& frame, int16_t entry) {
    std::vector<OVPU> offsets;
    const OVPU step =
        OVPU(scaled(kStaffSpace.value + 4, GRACEPERC, 100)) + OVPU(DefaultLayoutOptions.graceDistance);
    for (int16_t i = int16_t(entry - 1); frame.entry(i) && frame.entry(i)->IsGraceNote(); --i)
        offsets.insert(offsets.begin(), GRACEbackup + int(offsets.size()) * step);
    return offsets;
}
