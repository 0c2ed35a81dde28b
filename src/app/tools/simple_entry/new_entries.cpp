#include "app/tools/simple_entry/new_entries.h"

#include <algorithm>

#include "app/editing/notes/rests.h"
#include "app/editing/notes/rhythm.h"
#include "app/shell/message_bar.h"
#include "app/tools/simple_entry/edited_entry.h"
#include "app/tools/simple_entry/options.h"
#include "app/tools/simple_entry/selection.h"
#include "app/tools/simple_entry/tool_state.h"
#include "engine/score/pitch/fretted_instruments.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/pitch/played_chords.h"
#include "engine/score/pitch/string_channels.h"
#include "platform/refusal.h"
#include "texts/1600-simple-entry.h"

namespace {

// Those that all of its notes have.
uint32_t TiesOf(const TENTRY& entry) {
    uint32_t ties = entry.is_note() && entry.numNotes ? kTieStart | kTieEnd : 0;
    for (int n = 0; n < entry.numNotes; ++n) ties &= entry.notes[n].noteFlags;
    return ties;
}

void TakeNotesAway(TENTRY& entry) {
    while (entry.numNotes > 0) entry.DeleteTGFNote(0, true, false);
    set_bits(entry.flags, kNoteEntry, false);
    entry.flags |= kFloatingRest;
    set_bits(entry.flags2, kPadRest | kPasteRest, false);
}

// A guitar synthesizer tells the string by the channel; the other notes find theirs.
void PutOnPlayedStrings(EditedFrame& frame, int16_t index, const PlayedChord& chord, const STAFFSPEC& staff) {
    const KCFretInst instrument(uint16_t(staff.fretInstrument));
    int16_t note = 0;
    for (const auto& [key, channel] : chord) {
        const int16_t string = GetUseTabMidiChannels() ? GetMidiChannelString(channel) : int16_t(0);
        if (string >= 1 && string <= instrument.GetNumStrings()) frame.PutOnString(index, note, string);
        ++note;
    }
    EditedEntry(frame, index).KeepStrings();
}

// The entry's notes must be gone.
void GiveNote(EditedFrame& frame, int16_t index, WrittenPitch written) {
    TENTRY& entry = *frame.entry(index);
    const STAFFSPEC staff(frame.staff, frame.measure, entry.elldur);
    const StPercussion mode(staff);
    AppendNote(frame, index, PitchToStore(frame, index, written));
    set_bits(entry.flags2, kPadRest | kPasteRest, false);
}

}  // namespace

WrittenPitch PitchToStore(const EditedFrame& frame, int16_t index, WrittenPitch written) {
    const bool decided = written.string || IsModeOn(kAccidentalModes);
    return frame.ToStored(decided ? written : frame.AsInForce(index, written.step));
}

EntryModes EntryModes::OfPalette() {
    return {IsModeOn(kGraceMode), IsModeOn(kTupletMode), IsModeOn(kTieMode)};
}

void AppendNote(EditedFrame& frame, int16_t index, WrittenPitch stored) {
    TENTRY& entry = *frame.entry(index);
    const int16_t note = entry.numNotes;
    if (entry.is_rest()) {
        set_bits(entry.flags, kIgnoredEntry, false);
        entry.fr_harmonic(stored.step, stored.alteration, frame.key);
    } else {
        entry.CreateTGFNote(note);
        AssembleTCD(entry.notes[note], stored.step, stored.alteration);
    }
    entry.storedNotes[note] = entry.notes[note];
    if (stored.string) frame.PutOnString(index, note, stored.string);
}

int16_t AddEntryToTGF(EditedFrame& frame, int16_t index, ODU duration, std::optional<WrittenPitch> pitch,
                      EntryModes modes) {
    index = frame.InsertRest(index, duration);
    TENTRY& entry = *frame.entry(index);
    if (pitch) {
        GiveNote(frame, index, *pitch);
        entry.notes[0].set(kTieStart, modes.tie);
    } else {
        frame.EndWaitingTies(index);
    }
    if (modes.grace) entry.ToggleGraceNote();
    frame.UpdatePositions();
    return index;
}

void ChangePitch(EditedFrame& frame, int16_t index, std::optional<WrittenPitch> pitch, bool keep_ties) {
    TENTRY& entry = *frame.entry(index);
    const uint32_t ties = keep_ties && pitch ? TiesOf(entry) : 0;
    if (!keep_ties || !pitch) frame.ReleaseTiesTo(index);
    if (!pitch && entry.is_note()) frame.ReleaseMarks(index);
    TakeNotesAway(entry);
    if (!pitch) return;
    GiveNote(frame, index, *pitch);
    entry.notes[0].set(ties, true);
}

void MIDIToEntry(EditedFrame& frame, int16_t index, const PlayedChord& chord, bool keep_ties) {
    TENTRY& entry = *frame.entry(index);
    const uint32_t ties = keep_ties ? TiesOf(entry) : 0;
    if (!keep_ties) frame.ReleaseTiesTo(index);
    TakeNotesAway(entry);

    const STAFFSPEC staff(frame.staff, frame.measure, entry.elldur);
    const StPercussion keys_are_instruments(false);
    std::vector<int16_t> keys;
    for (const auto& [key, channel] : chord) keys.push_back(key);
    for (const int16_t code :
         TranslateMIDINotes(keys, staff.is_tablature() ? frame.key : frame.written_key)) {
        const WrittenPitch played{int16_t(pitch_step(code)), int16_t(pitch_alteration(code))};
        AppendNote(frame, index, staff.is_tablature() ? played : frame.ToStored(played));
        entry.notes[entry.numNotes - 1].set(ties, true);
    }
    if (staff.is_tablature()) PutOnPlayedStrings(frame, index, chord, staff);
}

CopiedNotes CopiedNotes::Of(EditedFrame& frame, int16_t index) {
    const EditedEntry entry(frame, index);
    CopiedNotes copy{frame.key, {}};
    for (int16_t note = 0; entry->is_note() && note < entry->numNotes; ++note) {
        const int16_t code = entry->notes[note].tcd;
        copy.pitches.push_back({int16_t(pitch_step(code)), int16_t(pitch_alteration(code)),
                                entry.staff.is_tablature() ? entry.PitchOf(note).string : int16_t(0)});
    }
    return copy;
}

void CopiedNotes::GiveTo(EditedFrame& frame, int16_t index) const {
    TENTRY& entry = *frame.entry(index);
    const uint32_t ties = TiesOf(entry);
    TakeNotesAway(entry);
    for (WrittenPitch pitch : pitches) {
        if (key.key != frame.key.key) {  // the same line or space
            const int sounding = key.ConvertTcdAmtToMIDIKeyNumber(pitch.step, pitch.alteration);
            pitch.step = int16_t(pitch.step + key.tonic_offset() - frame.key.tonic_offset());
            pitch.alteration = int16_t(sounding - frame.key.ConvertTcdAmtToMIDIKeyNumber(pitch.step, 0));
        }
        AppendNote(frame, index, pitch);
        entry.notes[entry.numNotes - 1].set(ties, true);
    }
}

ODU FrontFillWithRests(EditedFrame& frame, ODU position) {
    const ODU end = frame.End();
    if (position <= end) return position;
    const int16_t first = frame.InsertRest(frame.CountEntries(), position - end);
    frame.entry(first)->flags |= kIgnoredEntry;
    ReduceEntries(frame, frame.metre, {.all_rests = true, .from = end});
    frame.UpdatePositions();
    return frame.End();
}

bool CheckSimpleDuration(const EditedFrame& frame, ODU added) {
    return !sECheckExtraNotes || frame.staff == kTapTempoStaff || frame.End() + added <= frame.Length();
}

void TellThereIsNoRoom() { HardMessage(kNoRoomInMeasure); }

bool ActUnlessRefused(const std::function<bool()>& act) try {
    return act();
} catch (const platform::Refusal& refusal) {
    HardMessage(refusal.alert.text + " " + refusal.alert.explanation);
    platform::beep();
    ValidateSimpleSelection();
    simple_entry::caret.ValidateCaretPosition();
    if (!HasSimpleSelection()) simple_entry::caret.SetHideCaret(false);
    return true;
}
