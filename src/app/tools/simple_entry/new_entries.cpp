#include "app/tools/simple_entry/new_entries.h"

#include <algorithm>

#include "app/editing/notes/rests.h"
#include "app/editing/notes/rhythm.h"
#include "app/tools/simple_entry/edited_frame.h"
#include "app/tools/simple_entry/options.h"
#include "app/tools/simple_entry/tool_state.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/pitch/pitch.h"

namespace {

// Those that all of its notes have.
uint32_t TiesOf(const TENTRY& entry) {
    uint32_t ties = entry.is_note() && entry.numNotes ? kTieStart | kTieEnd : 0;
    for (int n = 0; n < entry.numNotes; ++n) ties &= entry.notes[n].noteFlags;
    return ties;
}

// The entry's notes must be gone.
void GiveNote(EditedFrame& frame, int16_t index, WrittenPitch written) {
    TENTRY& entry = *frame.entry(index);
    const STAFFSPEC staff(frame.staff, frame.measure, entry.elldur);
    const StPercussion mode(staff);
    const WrittenPitch pitch = PitchToStore(frame, index, written);
    entry.fr_harmonic(pitch.step, pitch.alteration, frame.key);
    entry.storedNotes[0] = entry.notes[0];
    set_bits(entry.flags, kIgnoredEntry, false);
    set_bits(entry.flags2, kPadRest | kPasteRest, false);
    if (pitch.string) frame.PutOnString(index, 0, pitch.string);
}

}  // namespace

WrittenPitch PitchToStore(const EditedFrame& frame, int16_t index, WrittenPitch written) {
    const bool decided = written.string || IsModeOn(kAccidentalModes);
    return frame.ToStored(decided ? written : frame.AsInForce(index, written.step));
}

int16_t AddEntryToTGF(EditedFrame& frame, int16_t index, ODU duration, std::optional<WrittenPitch> pitch) {
    index = frame.InsertRest(index, duration);
    TENTRY& entry = *frame.entry(index);
    if (pitch) {
        GiveNote(frame, index, *pitch);
        entry.notes[0].set(kTieStart, IsModeOn(kTieMode));
    }
    if (IsModeOn(kGraceMode)) entry.ToggleGraceNote();
    frame.UpdatePositions();
    return index;
}

void ChangePitch(EditedFrame& frame, int16_t index, std::optional<WrittenPitch> pitch, bool keep_ties) {
    TENTRY& entry = *frame.entry(index);
    const uint32_t ties = keep_ties && pitch ? TiesOf(entry) : 0;
    if (!keep_ties || !pitch) frame.ReleaseTiesTo(index);
    while (entry.numNotes > 0) entry.DeleteTGFNote(0, true, false);
    set_bits(entry.flags, kNoteEntry, false);
    entry.flags |= kFloatingRest;
    set_bits(entry.flags2, kPadRest | kPasteRest, false);
    if (!pitch) return;
    GiveNote(frame, index, *pitch);
    entry.notes[0].set(ties, true);
}

ODU FrontFillWithRests(EditedFrame& frame, ODU position) {
    const ODU end = frame.End();
    if (position <= end || !gSimpleLaunchLayerMidMeas) return std::min(position, end);
    const int16_t first = frame.InsertRest(frame.CountEntries(), position - end);
    frame.entry(first)->flags |= kIgnoredEntry;
    ReduceEntries(frame, frame.metre, {.all_rests = true, .from = end});
    frame.UpdatePositions();
    return frame.End();
}

bool CheckSimpleDuration(const EditedFrame& frame, ODU added) {
    return !sECheckExtraNotes || frame.staff == kTapTempoStaff || frame.End() + added <= frame.Length();
}
