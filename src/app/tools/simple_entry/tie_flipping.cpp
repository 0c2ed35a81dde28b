#include "app/tools/simple_entry/tie_flipping.h"

#include <functional>
#include <vector>

#include "app/tools/simple_entry/edited_frame.h"
#include "engine/score/entries/entry_chain.h"
#include "engine/score/frames/layers.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pitch/pitch.h"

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

using ChangeNote = std::function<void(const EKeySig& its_key, TENTRY&, int16_t note)>;

// `from` is the note of the entry with this index, as it was.
void ChangePartners(EditedFrame& frame, int16_t index, ENOTE from, TieSide side, const ChangeNote& change) {
    if (!from.has(FlagOf(side))) return;
    const bool forward = side == kTieStarts;
    const int sound = frame.key.ConvertNoteToMIDIKeyNumber(from, {});
    const auto alter = [&](EditedFrame& there, int16_t at) {
        TENTRY* entry = there.entry(at);
        for (int16_t n = 0; entry && entry->is_note() && n < entry->numNotes; ++n) {
            const ENOTE note = entry->notes[n];
            if (!note.has(FlagOfPartner(side)) || there.key.ConvertNoteToMIDIKeyNumber(note, {}) != sound)
                continue;
            ChangePartners(there, at, note, side, change);
            change(there.key, *entry, n);
            return true;
        }
        return false;
    };
    const int16_t beside = forward ? frame.NextEntryVoice(index) : frame.PrevEntryVoice(index);
    const auto measure = int16_t(frame.measure + (forward ? 1 : -1));
    if (beside >= 0) {
        alter(frame, beside);
    } else if (MSPEC::Exist(measure)) {
        EditedFrame other(frame.staff, measure);
        if (alter(other, forward ? int16_t(0) : other.LastIndex())) other.Save(kLeaveTies);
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

void AlterTiedNotes(EditedFrame& frame, int16_t index, int16_t note, int semitones) {
    const ChangeNote alter = [=](const EKeySig&, TENTRY& entry, int16_t n) {
        int16_t& tcd = entry.notes[n].tcd;
        tcd = pitch_code(pitch_step(tcd), pitch_alteration(tcd) + semitones);
    };
    for (const TieSide side : {kTieStarts, kTieEnds})
        ChangePartners(frame, index, frame.entry(index)->notes[note], side, alter);
}

void RepitchTiedNotes(EditedFrame& frame, int16_t index, ENOTE before) {
    const int16_t now = frame.entry(index)->notes[0].tcd;
    const int letter = pitch_step(now) + frame.key.tonic_offset();
    const int altered = pitch_alteration(now) + frame.key.GetAlteration(letter);
    // Another key has other steps for the same letter and sound.
    ChangePartners(frame, index, before, kTieStarts, [=](const EKeySig& key, TENTRY& entry, int16_t note) {
        entry.notes[note].tcd = pitch_code(letter - key.tonic_offset(), altered - key.GetAlteration(letter));
    });
}

void RespellWithTiedNotes(EditedFrame& frame, int16_t index, int16_t note) {
    const ChangeNote respell = [](const EKeySig&, TENTRY& entry, int16_t n) {
        entry.ToggleSpellEnharmonically(int16_t(entry.notes[n].id()), true);
        entry.SetSpellEnharmonically(n, false);  // the frame keeps the stored spelling
    };
    for (const TieSide side : {kTieStarts, kTieEnds})
        ChangePartners(frame, index, frame.entry(index)->notes[note], side, respell);
    respell(frame.key, *frame.entry(index), note);
}
