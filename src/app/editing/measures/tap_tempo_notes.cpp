#include "app/editing/measures/tap_tempo_notes.h"

#include <algorithm>

#include "engine/score/entries/entry_chain.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/staves/staff.h"
#include "engine/score/time/time_signature.h"

namespace {

void write_beats(int16_t measure) {
    const TIMESIG metre(kTapTempoStaff, measure);
    const ODU start = GetMeasureStart(measure);
    TGRAF frame;
    for (int16_t beat = metre.FindBeat(start); beat < metre.CountBeats(); ++beat) {
        TENTRY entry;
        entry.flags = kValidEntry | kBeamStart;
        entry.duration = metre.GetBeatStart(int16_t(beat + 1)) - std::max(metre.GetBeatStart(beat), start);
        frame.AddTGFEntry(entry);
    }
    del_GHFR(kTapTempoStaff, measure, 0);
    frame.CoerceTapTempoTGRAF(measure, 0);
    frame.SaveTGRAF(kTapTempoStaff, measure, 0, nullptr, kLeaveTies, false, false, false);
}

}  // namespace

void CreateDefaultTapTempoStaffNotes(int16_t first, int16_t last, bool rewrite) {
    if (!CountMeasures()) return;
    if (!STAFFSPEC::Exists(kTapTempoStaff)) STAFFSPEC::CreateTapTempoStaff();
    if (first > last) std::swap(first, last);
    const StPercussion pitched(false);
    for (int16_t measure = std::max<int16_t>(first, 1); measure <= std::min(last, CountMeasures()); ++measure)
        if (rewrite || !GFHOLD::ExistGFHOLD(kTapTempoStaff, measure)) write_beats(measure);
}
