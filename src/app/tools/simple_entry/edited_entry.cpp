#include "app/tools/simple_entry/edited_entry.h"

#include <algorithm>
#include <optional>

#include "app/editing/notes/rests.h"
#include "app/tools/simple_entry/accidentals.h"
#include "app/tools/simple_entry/new_entries.h"
#include "app/tools/simple_entry/options.h"
#include "app/tools/simple_entry/overwriting.h"
#include "app/tools/simple_entry/tie_flipping.h"
#include "app/tools/simple_entry/tool_state.h"
#include "app/tools/simple_entry/tuplets.h"
#include "engine/playback/midi/audition.h"
#include "engine/playback/settings/staff_play_spec.h"
#include "engine/score/frames/layers.h"
#include "engine/score/pitch/clefs.h"
#include "engine/score/pitch/fretted_instruments.h"
#include "engine/score/pitch/pitch.h"
#include "engine/store/options/option_variables.h"
#include "platform/windows/alerts.h"

namespace {

bool Refuse() {
    platform::beep();
    return false;
}

KCFretInst InstrumentOf(const STAFFSPEC& staff) { return KCFretInst(uint16_t(staff.fretInstrument)); }

// Of the outermost tuplet that starts on an entry.
bool HoldsOnlyRests(const EditedFrame& frame, int16_t first) {
    const TupletRec& tuplet = *std::ranges::find(frame.tuplets, first, &TupletRec::first);
    return std::all_of(frame.entry(first), frame.entry(tuplet.last) + 1,
                       [](const TENTRY& entry) { return entry.is_rest() && !entry.IsVoice2(); });
}

// A tuplet of nothing but rests becomes one rest, so that it can be deleted in the end. Answers the index of
// that; nothing when the entry is in no such tuplet.
std::optional<int16_t> JoinTupletOfRests(EditedFrame& frame, int16_t index) {
    int16_t first;
    if (!frame.EntryIsInTuplet(index, &first) || !HoldsOnlyRests(frame, first) ||
        !DissolveTupletAt(frame, first))
        return {};
    return first;
}

// The level of the drum that lies nearest to the middle line, which itself may have none.
int MiddleDrum(const STAFFSPEC& staff) {
    const int middle = staff.CalcMidLine(kTrebleClef);
    for (int away = 0; away <= 2 * kStepsOfOctave; ++away)
        for (const int level : {middle + away, middle - away})
            if (GetAMIDIKeyNumberFromHLev(int16_t(level)) >= 0) return level;
    return middle;
}

// What led up to a voice that began within the measure.
void DeleteLoneHiddenRests(EditedFrame& frame) {
    for (int16_t i = 0; const TENTRY* entry = frame.entry(i); ++i)
        if (entry->is_note() || !(entry->flags & kIgnoredEntry)) return;
    while (frame.CountEntries()) frame.DeleteTGFEntry(frame.LastIndex(), true, true, true);
}

}  // namespace

EditedEntry::EditedEntry(EditedFrame& of_frame, int16_t at)
    : frame(of_frame),
      index(at),
      staff(frame.staff, frame.measure, frame.entry(index)->elldur),
      percussion_(staff) {}

// ---- notes

void EditedEntry::Select(int16_t note) const {
    frame.Store(index);
    SetEntrySelection(**this, note, frame.staff, frame.measure);
}

std::vector<int16_t> EditedEntry::SelectedNotes() const {
    const TENTRY& entry = **this;
    std::vector<int16_t> notes;
    for (int16_t note = 0; entry.is_note() && note < entry.numNotes; ++note)
        if (entry.GetNoteSelected(note)) notes.push_back(note);
    return notes;
}

void EditedEntry::PlayNotesOnEntry() const {
    const TENTRY& entry = **this;
    if (!playNoteOnEntry || !entry.is_note()) return;
    const auto midi_value = [](int value) { return uint8_t(std::clamp(value, 0, 127)); };
    std::vector<MIDI_NOTE> notes;
    for (int16_t note = 0; note < entry.numNotes; ++note) {
        const int16_t key = frame.key.ConvertNoteToMIDIKeyNumber(entry.notes[note], FETCH_TCD_PARAMS());
        notes.push_back(
            {midi_value(GetPercussionOn() ? GetMIDIOutKeyFromMIDIInKey(key) : key), midi_value(primeAMP)});
    }
    UOrvenaMidiPlayer::GetInstance().PlayMidiNotes(GetVirtualChannel(frame.staff, GetCurrentLayer()), notes);
}

WrittenPitch EditedEntry::PitchOf(int16_t note) const {
    const TENTRY& entry = **this;
    WrittenPitch pitch;
    pitch.step = fetch_tcd(entry.notes[note], FETCH_TCD_PARAMS(frame.key, entry), &pitch.alteration);
    if (staff.is_tablature() && entry.is_note()) {
        PlaceOnStrings();
        pitch.string = entry.tabNoteInfo[size_t(note)].string;
    }
    return frame.ToWritten(pitch);
}

int16_t EditedEntry::FindNote(WrittenPitch pitch) const {
    for (int16_t note = 0; (*this)->is_note() && note < (*this)->numNotes; ++note) {
        const WrittenPitch its = PitchOf(note);
        if (pitch.string ? its.string == pitch.string : its.step == pitch.step) return note;
    }
    return -1;
}

void EditedEntry::SetPitch(int16_t note, WrittenPitch pitch) {
    TENTRY& entry = **this;
    const WrittenPitch stored = frame.ToStored(pitch);
    entry.ClearEnharmonicSpelling(note);
    entry.SetSpellEnharmonically(note, false);
    AssembleTCD(entry.notes[note], stored.step, stored.alteration);
}

void EditedEntry::AddToChord(WrittenPitch stored) {
    KeepStrings();
    AppendNote(frame, index, stored);
    Select(int16_t((*this)->numNotes - 1));
}

bool EditedEntry::AddPitch(WrittenPitch pitch) {
    if ((*this)->is_rest()) {
        Repitch(pitch, false);
    } else if (const int16_t there = FindNote(pitch); there >= 0) {
        Select(there);
        return false;
    } else if ((*this)->numNotes == kMostNotes) {
        return Refuse();
    } else {
        AddToChord(PitchToStore(frame, index, pitch));
    }
    return true;
}

bool EditedEntry::AddInterval(int steps) {
    const std::vector<int16_t> from = SelectedNotes();
    if (from.size() != 1) return Refuse();
    const WrittenPitch start = PitchOf(from[0]);
    WrittenPitch added = frame.AsInForce(index, int16_t(start.step + steps));
    if (steps % kStepsOfOctave == 0) added.alteration = start.alteration;
    for (int16_t note = 0; note < (*this)->numNotes; ++note)
        if (note != from[0] && PitchOf(note).step == added.step) return Select(note), false;
    if ((*this)->numNotes == kMostNotes) return Refuse();
    AddToChord(frame.ToStored(added));
    return true;
}

void EditedEntry::Repitch(WrittenPitch pitch, bool keep_ties) {
    const bool was_cut = FitMeasureRest();
    if (FindNote(pitch) < 0) frame.ReleaseTiesTo(index);
    const ENOTE before = (*this)->notes[0];
    const bool leads_tie = keep_ties && (*this)->is_note() && (*this)->numNotes == 1;
    ChangePitch(frame, index, pitch, keep_ties);
    if (leads_tie) RepitchTiedNotes(frame, index, before);
    if (was_cut) MakeDurationsLegal(frame);
    Select(0);
}

void EditedEntry::DeleteNote(int16_t note) {
    if ((*this)->notes[note].has(kTieEnd)) FlipTies({note}, kTieEnds);
    KeepStrings();
    (*this)->DeleteTGFNote(note, true, true);
}

bool EditedEntry::Move(int steps) {
    if ((*this)->is_rest()) return MoveRest(steps), true;
    KeepStrings();
    for (const int16_t note : SelectedNotes()) {
        WrittenPitch pitch = PitchOf(note);
        if (pitch.string) {
            frame.PutOnString(index, note,
                              std::clamp<int>(pitch.string - steps, 1, InstrumentOf(staff).GetNumStrings()));
        } else {
            pitch.step = int16_t(pitch.step + steps);
            SetPitch(note, pitch);
        }
    }
    return true;
}

void EditedEntry::MoveRest(int steps) {
    const StPercussion pitched(false);
    TENTRY& rest = **this;
    int step;
    if (rest.flags & kFloatingRest || !rest.numNotes) {
        const int16_t clef = GetTransposedClef(frame.staff, frame.measure, rest.elldur, nullptr, &staff);
        rest.UnfloatFloatingRest(clef, frame.staff, frame.measure, frame.written_key, &staff, 0, true);
        step = pitch_step(rest.notes[0].tcd);
    } else {
        step = PitchOf(0).step;
    }
    SetPitch(0, {int16_t(step + steps)});
}

bool EditedEntry::ApplyAccidental(uint32_t modes) {
    if (staff.is_tablature()) return false;
    TENTRY& entry = **this;
    bool changed = false;
    for (const int16_t note : SelectedNotes()) {
        if (staff.is_percussion()) {
            changed |= DoSimpleEntryAccidentalTask(entry.notes[note], modes, frame.key, {}, &entry);
            continue;
        }
        const WrittenPitch pitch = PitchOf(note);
        ENOTE shown{pitch_code(pitch.step, pitch.alteration), entry.notes[note].noteFlags};
        if (!DoSimpleEntryAccidentalTask(shown, modes, frame.written_key, {}, nullptr)) continue;
        AlterTiedNotes(frame, index, note, pitch_alteration(shown.tcd) - pitch.alteration);
        entry.notes[note].noteFlags = shown.noteFlags;
        SetPitch(note, {pitch.step, int16_t(pitch_alteration(shown.tcd))});
        changed = true;
    }
    return changed;
}

void EditedEntry::RemoveAccidental(int16_t note) {
    SetPitch(note, frame.AsInForce(index, PitchOf(note).step));
    (*this)->notes[note].set(kAccidentalShown | kAccidentalForced | kAccidentalFrozen, false);
}

bool EditedEntry::FlipTies(const std::vector<int16_t>& notes, TieSide side) {
    for (const int16_t note : notes) FlipTie(frame, index, note, side, frame.staff, frame.measure);
    return !notes.empty();
}

// ---- tablature

void EditedEntry::PlaceOnStrings() const {
    (*this)->AllocTabNoteInfo();
    InstrumentOf(staff).PlaceEntry(**this, frame.key, int16_t(staff.tab_default_fret()), false,
                                   int16_t(staff.tab_capo()));
}

// Notes that found their strings by themselves would move when the chord changes.
void EditedEntry::KeepStrings() {
    if (!staff.is_tablature()) return;
    PlaceOnStrings();
    for (int16_t note = 0; note < (*this)->numNotes; ++note)
        frame.PutOnString(index, note, (*this)->tabNoteInfo[size_t(note)].string);
}

bool EditedEntry::SetFret(int fret, bool append) {
    if (!staff.is_tablature() || (*this)->is_rest()) return false;
    KeepStrings();
    for (const int16_t note : SelectedNotes())
        (*this)->SetTabNoteFretNumber(note, int16_t(fret), append, InstrumentOf(staff), frame.key,
                                      int16_t(staff.tab_capo()));
    return true;
}

// ---- the whole entry

// A measure that is too full may always get shorter.
bool EditedEntry::KeepIfItFits(const TENTRY& before) {
    const ODU old_end = frame.End();
    frame.UpdatePositions();
    if (frame.End() <= old_end || CheckSimpleDuration(frame, 0)) {
        set_bits((*this)->flags2, kPadRest | kPasteRest, false);
        return true;
    }
    **this = before;
    frame.UpdatePositions();
    TellThereIsNoRoom();
    return Refuse();
}

// Tries the change on a copy.
bool EditedEntry::MayFollowersMove(const std::function<void(TGRAF&)>& change) const {
    TGRAF trial = frame;
    change(trial);
    trial.set_positions(frame.measure, 0, true);
    const ODU growth = trial.CalcTotalElapsedDuration() - frame.End();
    return (growth <= 0 || CheckSimpleDuration(frame, growth)) &&
           CountStrainedTuplets(trial) <= CountStrainedTuplets(frame);
}

// In its tuplet the next note may get shorter, but not go.
bool EditedEntry::MayShortenNext(ODU time) const {
    const TENTRY* next = frame.entry(frame.NextEntryVoice(index));
    return next && !next->IsGraceNote() && !(next->flags & kHasTuplets) &&
           next->duration >= time + kShortestEntry && (*this)->duration + time <= RoomFrom(frame, index);
}

bool EditedEntry::SetDuration(ODU duration) {
    const TENTRY before = **this;
    if (duration == before.duration) return false;
    if (frame.EntryIsInTuplet(index) && !before.IsVoice2() && !before.IsGraceNote()) {
        const ODU growth = duration - before.duration;
        const bool followers_move =
            MayFollowersMove([&](TGRAF& trial) { trial.entry(index)->duration = duration; });
        const bool keeps_time = growth > 0 ? RestsBehind(frame, index) >= growth : !followers_move;
        if (keeps_time) return OverwriteFor(duration), true;
        if (!followers_move && sECheckExtraNotes && !TakeFromRestsAtEnd(frame, index, growth)) {
            if (!MayShortenNext(growth)) return TellThereIsNoRoom(), Refuse();
            frame.entry(frame.NextEntryVoice(index))->duration -= growth;  // a tie to it stays
            (*this)->duration = duration;
            MakeDurationsLegal(frame);
            return true;
        }
    }
    (*this)->duration = duration;
    return KeepIfItFits(before);
}

void EditedEntry::OverwriteFor(ODU duration) {
    Overwrite(frame, index, duration);
    MakeDurationsLegal(frame);
}

bool EditedEntry::FitMeasureRest() {
    if (frame.CountEntries() != 1 || (*this)->is_note() || frame.End() <= frame.Length()) return false;
    (*this)->duration = frame.Length();
    frame.UpdatePositions();
    return true;
}

bool EditedEntry::ResizeRest(ODU duration) {
    if ((*this)->IsVoice2() || (frame.NextEntryVoice(index) < 0 && !frame.EntryIsInTuplet(index)))
        return SetDuration(duration);
    if (duration > (*this)->duration + RestsBehind(frame, index)) return TellThereIsNoRoom(), Refuse();
    return OverwriteFor(duration), true;
}

bool EditedEntry::ToggleGrace() {
    const TENTRY before = **this;
    // In a tuplet a rest keeps the note's time, until that takes it again. The first note takes the tuplet
    // along.
    const bool in_tuplet = frame.EntryIsInTuplet(index) && !(before.flags & kHasTuplets);
    const bool takes_rest = in_tuplet && before.IsGraceNote() && RestsBehind(frame, index) >= before.duration;
    (*this)->ToggleGraceNote();
    if (in_tuplet && !before.IsGraceNote())
        frame.ReleaseTiesFrom(index), frame.InsertRestsBehind(index, before.duration);
    if (takes_rest && !(*this)->IsGraceNote())  // it may have got its slash
        (*this)->duration = 0, OverwriteFor(before.duration);
    return KeepIfItFits(before);
}

bool EditedEntry::ToggleTuplet(bool ask) {
    const uint32_t before = (*this)->flags;
    SimpleTuplet(frame, index, ask);
    return (*this)->flags != before;
}

void EditedEntry::MakeRest() {
    frame.ReleaseTiesTo(index);
    frame.ReleaseMarks(index);
    frame.EndWaitingTies(index);
    (*this)->NoteToRest();
    Select();
}

void EditedEntry::MakeNote() {
    if (staff.is_percussion()) return Repitch({int16_t(MiddleDrum(staff) - frame.key.tonic_offset())}, false);
    const bool was_cut = FitMeasureRest();
    TENTRY& entry = **this;
    const bool has_pitch = !staff.is_tablature();
    entry.RestToNote(frame.staff, frame.measure, entry.elldur, has_pitch ? frame.written_key : frame.key);
    if (has_pitch) SetPitch(0, frame.AsInForce(index, int16_t(pitch_step(entry.notes[0].tcd))));
    set_bits(entry.flags2, kPadRest | kPasteRest, false);
    if (was_cut) MakeDurationsLegal(frame);
    Select(0);
}

int16_t EditedEntry::LeaveRest() {
    int16_t rest = index;
    if ((*this)->is_note()) {
        frame.ReleaseTiesTo(index);
        frame.ReleaseMarks(index);
        (*this)->NoteToRest();
    } else if (const auto joined = JoinTupletOfRests(frame, index)) {
        rest = *joined;
    } else {
        return Refuse(), index;
    }
    MakeDurationsLegal(frame);
    frame.Save();
    return rest;
}

int16_t EditedEntry::Delete() {
    if (!MayFollowersMove([&](TGRAF& trial) { trial.DeleteTGFEntry(index, false, false, true); }))
        return LeaveRest();
    frame.ReleaseTiesTo(index);
    frame.ReleaseSlurs(index);
    const bool ends_voice =
        (*this)->IsVoice2() && frame.PrevEntryVoice(index) < 0 && frame.NextEntryVoice(index) < 0;
    if (TENTRY* launcher = frame.entry(int16_t(index - 1)); launcher && ends_voice)
        set_bits(launcher->flags, kLaunchesVoice2, false);
    frame.DeleteTGFEntry(index, true, true, true);
    DeleteLoneHiddenRests(frame);
    frame.Save();
    return index;
}

ODU EditedEntry::TakeBack() {
    if ((*this)->IsGraceNote()) {
        const ODU began = (*this)->elldur;
        return Delete(), began;
    }
    MakeRest();
    const int16_t rest = JoinTupletOfRests(frame, index).value_or(index);
    const ODU began = frame.entry(rest)->elldur;
    if (frame.NextEntryVoice(rest) >= 0 || frame.EntryIsInTuplet(rest))
        frame.Save();
    else
        EditedEntry(frame, rest).Delete();
    return began;
}

void EditedEntry::Save() {
    if ((*this)->is_note()) (*this)->re_second(frame.key);
    frame.Save();
    if ((*this)->IsSelectedEntry()) gSimpleToolState.selectionEndPos = (*this)->end();
}
