#include "engine/playback/music/play_deltas.h"

#include <algorithm>
#include <bit>

#include "engine/score/entries/entry.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/time/time_signature.h"

void PlayArticulation(const ARTICULATION& articulation, const TENTRY& entry, EntryDeltas& deltas) {
    if (!articulation.has(kArticulationPlays)) return;
    const int notes = entry.numNotes;
    for (int i = 0; i < notes; ++i) {
        const auto value = [&](int top, int bottom) {
            return top - (notes - 1 - i) * ((top - bottom) / notes);
        };
        PLAYDELTA& delta = deltas[size_t(i)];
        // What a percentage takes away from the note as it sounds so far.
        const auto cut = [&](int percent) {
            const ODU sounding = std::max(entry.actdur + delta.duration - delta.start, ODU());
            return sounding - scaled(sounding, percent, 100);
        };

        const int velocity = value(articulation.velTop, articulation.velBottom);
        if (articulation.has(kVelocityIsPercent))
            delta.velocityPercent =
                saturated<int16_t>(scaled(delta.velocityPercent + 100, velocity, 100) - 100);
        else
            delta.velocity = saturated<int16_t>(delta.velocity + velocity);
        const int duration = value(articulation.durTop, articulation.durBottom);
        delta.duration += articulation.has(kDurationIsPercent) ? -cut(duration) : ODU(duration);
        const int start = value(articulation.startTop, articulation.startBottom);
        delta.start += articulation.has(kStartIsPercent) ? cut(start) : ODU(start);
    }
}

BeatType GetBeatType(ODU position, const TIMESIG& metre, ODU& division) {
    const int16_t beat = metre.FindBeat(position);
    const ODU offset = position - metre.GetBeatStart(beat), length = metre.GetBeatDuration(beat);
    if (offset == 0) return beat == 0 ? kFirstBeat : kOtherBeat;
    // A plain beat has two, a dotted one three, one with two dots seven.
    const int dots = std::clamp(std::popcount(uint32_t(length.value)) - 1, 0, 4);
    const int16_t divisions =
        metre.IsComposite() ? metre.CountBeatDivisions(beat) : int16_t(dots ? (2 << dots) - 1 : 2);
    for (int16_t i = 1; i < divisions; ++i) {
        division =
            metre.IsComposite() ? metre.GetBeatDivisionStart(beat, i, divisions) : length / divisions * i;
        if (division == offset) return kBeatDivision;
    }
    return kOffBeat;
}

void PlaySwing(int16_t swing, const TIMESIG& metre, const TENTRY& entry, EntryDeltas& deltas) {
    if (!swing || entry.elldur < 0) return;
    ODU start_division, end_division;
    const bool starts_late = GetBeatType(entry.elldur, metre, start_division) == kBeatDivision;
    const bool ends_late = GetBeatType(entry.end(), metre, end_division) == kBeatDivision;
    if (entry.actdur < std::max(start_division, end_division)) return;
    const ODU delay(scaled(swing, 1, 6));
    for (PLAYDELTA& delta : deltas) {
        if (starts_late) delta.start += delay;
        if (ends_late) delta.duration += delay;
    }
}
