#include <algorithm>

#include "engine/score/entries/entry.h"
#include "engine/score/entries/entry_details.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/pitch/clefs.h"
#include "engine/score/pitch/fretted_instruments.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/staves/staff.h"
#include "engine/store/options/option_variables.h"

// Notes become rests and grace notes, and back.

namespace {

constexpr int kHighestKey = 127;

// Gives a note another pitch, and the string that it is played on.
void put_on_string(TENTRY& entry, int16_t index, int pitch, int16_t string, const EKeySig& key) {
    int16_t alteration;
    const int16_t step = key.ConvertMIDIKeyNumberToNoteTCD(std::clamp(pitch, 0, kHighestKey), &alteration);
    PackTCD(entry.notes[index], step, alteration);
    if (!entry.entnum) return;
    TABALTER place;
    place.noteID = int16_t(entry.notes[index].id());
    place.string = string;
    place.SaveTabAlter(entry.entnum);
    entry.flags |= kHasNoteAlterations;
}

}  // namespace

void TENTRY::MakeRest() {
    for (int16_t i = 0; is_note() && i < numNotes; ++i) ClearEnharmonicSpelling(i);
    set_bits(flags, kNoteEntry, false);
}

void TENTRY::NoteToRest() {
    if (is_rest()) return;
    // The notes' details go too: the next note entered here would take them over.
    uint32_t removed = 0;
    uint16_t removed2 = 0;
    for (int i = 0; i < numNotes; ++i)
        DeleteNoteDetails(entnum, int16_t(notes[i].id()), ~0u, 0xFFFF, &removed, &removed2);
    MakeRest();
    ClearEmptyDetailFlags(entnum, flags, flags2, removed, removed2);
    if (launches_voice2()) {
        SetNumNotes(1);
        // A rest stands for no instrument: it keeps the note's line.
        if (GetPercussionOn()) PackTCD(notes[0], fetch_tcd(notes[0], FETCH_TCD_PARAMS()), 0);
        notes[0].noteFlags = kNoteInUse;
        notes[0].set_id(kRestNoteID);
    } else {
        flags |= kFloatingRest;
        SetNumNotes(0);
    }
}

void TENTRY::RestToNote(int16_t staff, int16_t measure, ODU position, const EKeySig& key) {
    if (is_note()) return;
    while (numNotes > 0) DeleteTGFNote(0, true, false);
    const STAFFSPEC definition(staff, measure, position);
    if (definition.is_tablature()) {
        const KCFretInst instrument(uint16_t(definition.fretInstrument));
        const int16_t middle = int16_t(instrument.GetNumStrings() / 2 + 1);
        const int16_t fret = int16_t(definition.tab_capo() + definition.tab_default_fret());
        fr_harmonic(0, 0, key);
        put_on_string(*this, 0, instrument.GetStringPitch(middle) + instrument.FretToPitchOffset(fret),
                      middle, key);
        return;
    }
    // The lines of a percussion staff count as in treble.
    const int16_t shown_clef = definition.is_percussion()
                                   ? int16_t(kTrebleClef)
                                   : GetTransposedClef(staff, measure, position, nullptr, &definition);
    const StPercussion mode(definition);
    fr_harmonic(int16_t(definition.CalcMidLine(shown_clef) - key.tonic_offset()), 0, key);
}

void TENTRY::SetTabNoteFretNumber(int16_t index, int16_t fret, bool relative, const KCFretInst& instrument,
                                  const EKeySig& key, int16_t capo) {
    if (index < 0 || index >= std::min<int>(numNotes, int(tabNoteInfo.size()))) return;
    const TabNoteInfo& place = tabNoteInfo[size_t(index)];
    if (relative) fret = int16_t(place.fret * 10 + fret);
    const int pitch =
        instrument.GetStringPitch(place.string) + instrument.FretToPitchOffset(int16_t(fret + capo));
    if (pitch >= 0 && pitch <= kHighestKey) put_on_string(*this, index, pitch, place.string, key);
}

void TENTRY::ToggleGraceNote() {
    const bool slash_by_hand = !SlashFlaggedGraceNotes && is_note() && duration < kQuarterNote;
    if (slash_by_hand && IsGraceNote() && !(flags2 & kGraceSlash)) {
        flags2 |= kGraceSlash;
        return;
    }
    const bool on = !IsGraceNote();
    set_bits(flags, kGraceNote, on);
    if (on) flags |= kStemUp;
    set_bits(flags2, kGraceSlash, false);
    posOffset = 0;
}

void TENTRY::UnfloatFloatingRest(int16_t with_clef, int16_t staff, int16_t measure, const EKeySig& key,
                                 const STAFFSPEC* definition, int16_t step_offset, bool keep) {
    STAFFSPEC loaded;
    if (!definition) {
        loaded.LoadStaffSpec(staff, measure, elldur);
        definition = &loaded;
    }
    set_bits(flags, kFloatingRest, false);
    if (!keep) visibility |= kRestMovesWithBeam;

    constexpr int16_t kMiddleCOfPercussion = -10;
    const bool has_pitch = !definition->is_percussion() && with_clef >= 0 && with_clef < kClefs;
    const int middle_c = has_pitch ? ClefChart[with_clef].middleC : kMiddleCOfPercussion;
    const StPercussion mode(GetPercussionOn() && !definition->is_percussion());
    SetNumNotes(1);
    notes[0].noteFlags = kNoteInUse;
    notes[0].set_id(kRestNoteID);
    AssembleTCD(notes[0], definition->GetRestAdjust(duration) - middle_c - key.tonic_offset() + step_offset,
                0);
}
