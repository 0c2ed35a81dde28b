#include "app/tools/simple_entry/tie_flipping.h"

#include <vector>

#include "engine/score/entry_chain.h"
#include "engine/score/frame.h"
#include "engine/score/layers.h"
#include "engine/score/pitch.h"

namespace {

NoteFlag FlagOf(TieSide side) { return side == kTieStarts ? kTieStart : kTieEnd; }
NoteFlag FlagOfPartner(TieSide side) { return side == kTieStarts ? kTieEnd : kTieStart; }

// Whatever spelling is shown.
ENOTE StoredPitch(const TENTRY& entry, int16_t note) {
    return entry.GetSpellEnharmonically(note, false) ? entry.storedNotes[note] : entry.notes[note];
}

ENOTE* PartnerIn(TENTRY& entry, ENOTE pitch) {
    for (int16_t n = 0; entry.is_note() && n < entry.numNotes; ++n)
        if (StoredPitch(entry, n).tcd == pitch.tcd) return &entry.notes[n];
    return nullptr;
}

// Across a change of key only the sound tells.
ENOTE* PartnerIn(HENTRY& entry, const EKeySig& its_key, ENOTE pitch, const EKeySig& key) {
    if (!(entry.flags & kNoteEntry)) return nullptr;
    const FETCH_TCD_PARAMS as_stored;
    if (its_key.key == key.key) return MatchTCD(entry, pitch.tcd, as_stored);
    return MatchMIDIKeyNum(entry, key.ConvertNoteToMIDIKeyNumber(pitch, as_stored), its_key, 0, false);
}

// The entries of both voices that touch the barline which a tie crosses into the measure.
std::vector<int32_t> EntriesAtBarline(int16_t staff, int16_t measure, TieSide side) {
    int32_t first, last;
    if (!GetFramesEntryBounds(staff, measure, GetCurrentLayer(), first, last)) return {};
    if (side == kTieStarts) return {first, GetControlledEntry(HENTRY(first))};
    return {GetControllerEntry(last), last};
}

void MatchAcrossBarline(ENOTE pitch, bool tied, TieSide side, int16_t staff, int16_t measure) {
    const int16_t other = int16_t(side == kTieStarts ? measure + 1 : measure - 1);
    for (const int32_t number : EntriesAtBarline(staff, other, side)) {
        HENTRY entry;
        if (!number || !entry.LoadEntry(number)) continue;
        ENOTE* partner = PartnerIn(entry, EKeySig(staff, other), pitch, EKeySig(staff, measure));
        if (!partner) continue;
        partner->set(FlagOfPartner(side), tied);
        if (side == kTieStarts) entry.flags2 |= kTieEndsChanged;
        return entry.SaveEntry();
    }
}

}  // namespace

void FlipTie(LTGRAF& frame, int16_t index, int16_t note, TieSide side, int16_t staff, int16_t measure) {
    TENTRY& entry = *frame.entry(index);
    const ENOTE pitch = StoredPitch(entry, note);
    const bool tied = !entry.notes[note].has(FlagOf(side));
    entry.notes[note].set(FlagOf(side), tied);

    const bool forward = side == kTieStarts;
    if (TENTRY* beside = frame.entry(forward ? frame.NextEntryVoice(index) : frame.PrevEntryVoice(index))) {
        if (ENOTE* partner = PartnerIn(*beside, pitch)) partner->set(FlagOfPartner(side), tied);
    } else if (forward ? entry.end() == frame.CalcTotalElapsedDuration() : entry.elldur == 0) {
        MatchAcrossBarline(pitch, tied, side, staff, measure);
    }
}
