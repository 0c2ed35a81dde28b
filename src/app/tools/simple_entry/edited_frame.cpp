#include "app/tools/simple_entry/edited_frame.h"

#include <algorithm>

#include "engine/layout/asks.h"
#include "engine/layout/spacing.h"
#include "engine/score/asks.h"
#include "engine/score/cells.h"
#include "engine/score/durations.h"
#include "engine/score/percussion.h"
#include "engine/score/pickup.h"
#include "engine/store/asks.h"
#include "engine/utility/exceptions.h"

namespace {

// Whether one was cleared.
bool ClearTieStarts(TENTRY& from, const TENTRY& to, bool whatever_pitch) {
    bool cleared = false;
    for (int n = 0; from.is_note() && n < from.numNotes; ++n)
        for (int m = 0; m < to.numNotes; ++m) {
            ENOTE& start = from.notes[n];
            if (!start.has(kTieStart) || !to.notes[m].has(kTieEnd)) continue;
            if (!whatever_pitch && start.tcd != to.notes[m].tcd) continue;
            start.set(kTieStart, false);
            cleared = true;
        }
    return cleared;
}

}  // namespace

EditedFrame::EditedFrame(int16_t of_staff, int16_t of_measure)
    : staff(of_staff),
      measure(of_measure),
      definition(staff, measure, 0),
      metre(staff, measure, nullptr, &definition),
      key(staff, measure, &definition),
      written_key(GetKeySig(staff, measure, true, nullptr, nullptr, &definition)) {
    fetch_GHFRAME(staff, measure, GetCurrentLayer(), false, nullptr, true, &definition);
    UpdatePositions();
}

bool EditedFrame::IsMirror() const { return GFHOLD(staff, measure).flags & kMirrorCell; }

ODU EditedFrame::End() const {
    return CountEntries() ? CalcTotalElapsedDuration() : GetMeasureStart(measure);
}

bool EditedFrame::Transpose(LTGRAF& music, bool to_written) const {
    int16_t interval = 0;
    bool chromatic = false;
    GetKeySig(staff, measure, true, &interval, nullptr, &definition, &chromatic);
    return to_written ? music.Transpose(interval, chromatic, key, written_key, false, false)
                      : music.Transpose(interval, chromatic, written_key, key, true, false);
}

void EditedFrame::ToWrittenPitch() { Transpose(*this, true); }

void EditedFrame::ToStoredPitch() { Transpose(*this, false); }

WrittenPitch EditedFrame::Transposed(WrittenPitch pitch, bool to_written) const {
    const StPercussion pitched(false);
    TENTRY entry;
    entry.flags = kValidEntry;
    entry.fr_harmonic(pitch.step, pitch.alteration, to_written ? key : written_key);
    TGRAF alone;
    alone.AddTGFEntry(entry);
    Transpose(alone, to_written);
    const int16_t code = alone.entry(0)->notes[0].tcd;
    return {int16_t(pitch_step(code)), int16_t(pitch_alteration(code)), pitch.string};
}

int16_t EditedFrame::InsertRest(int16_t index, ODU duration) {
    index = std::min(index, CountEntries());
    while (entry(index) && entry(index)->IsVoice2()) ++index;
    TENTRY* rest = InsertTGFEntry(index);
    if (!rest) throw KCException("There is no room for another entry.");
    rest->flags = kValidEntry | kFloatingRest;
    rest->duration = duration;
    UpdatePositions();
    return index;
}

int16_t EditedFrame::InsertRestsBehind(int16_t index, ODU time) {
    if (time < kShortestEntry) return index;
    ODU longest;
    legaldur(time, &longest, true);
    return InsertRest(int16_t(InsertRestsBehind(index, time - longest) + 1), longest);
}

void EditedFrame::Store(int16_t index) {
    TENTRY& stored = *entry(index);
    if (!stored.entnum) stored.entnum = stored.SaveTENTRY(0, 0, 0);
    if (!stored.entnum) throw KCException("An entry could not be stored.");
}

void EditedFrame::ReleaseTiesTo(int16_t index) {
    const TENTRY& tied = *entry(index);
    if (tied.is_rest()) return;
    if (TENTRY* before = entry(PrevEntryVoice(index))) {
        ClearTieStarts(*before, tied, false);
    } else if (measure > 1) {
        EditedFrame earlier(staff, int16_t(measure - 1));
        int16_t last = int16_t(earlier.CountEntries() - 1);
        while (last > 0 && earlier.entry(last)->IsVoice2()) --last;
        if (last >= 0 && ClearTieStarts(*earlier.entry(last), tied, earlier.key.key != key.key))
            earlier.SaveTGRAF(staff, earlier.measure, GetCurrentLayer(), nullptr, kLeaveTies, false, false,
                              false);
    }
}

void EditedFrame::Save() {
    const StPercussion mode(definition);
    UpdatePositions();
    rebeam(metre, 0, kWholeFrame, false, false);
    harm_const(staff, measure, false, &key, true);
    SaveTGRAF(staff, measure, GetCurrentLayer(), nullptr, kCheckTieEnds, false, false, true);
}

void FinishSimpleEdit(int16_t staff, int16_t first_measure, int16_t last_measure) {
    ApplyAutomaticSpacing(first_measure, last_measure, staff);
    UpdateLyricHyphens(staff, first_measure);
    UpdateForTimeChange(true);
    NewUpdateMusicView(kUpdateSoon);
}
