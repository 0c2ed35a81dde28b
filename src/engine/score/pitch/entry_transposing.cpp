#include <algorithm>

#include "engine/score/frames/frame.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/marks/chords.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/pitch/transposition.h"

// The notes and chord symbols of entries in another key or at another height.

namespace {

bool is_fixed_rest(const TENTRY& entry) {
    return entry.is_rest() && !(entry.flags & kFloatingRest) && entry.numNotes == 1;
}

// Moves all notes; with `keep` the old ones stay beside the new ones. Whether anything changed.
template <class Move>
bool move_notes(TENTRY& entry, const EKeySig& to, bool keep, bool display, Move move) {
    bool changed = false;
    for (int i = 0, count = entry.numNotes; i < count; ++i) {
        ENOTE moved = entry.notes[i];
        move(moved);
        if (moved.tcd == entry.notes[i].tcd) continue;
        if (!keep) {
            entry.notes[i] = moved;
        } else {
            const bool there = std::any_of(entry.notes, entry.notes + entry.numNotes,
                                           [&](const ENOTE& note) { return note.tcd == moved.tcd; });
            if (there || entry.numNotes == kMostNotes) continue;
            const int place = entry.numNotes;
            entry.CreateTGFNote(int16_t(place));
            moved.set_id(entry.notes[place].id());
            entry.notes[place] = entry.storedNotes[place] = moved;
        }
        changed = true;
    }
    // What a staff shows isn't respelled once more.
    entry.codesAsTheyStand = display;
    if (changed && entry.is_note()) entry.re_second(to);
    return changed;
}

template <class Visit>
bool visit_entries(LTGRAF& frame, ODU from, ODU to, Visit visit) {
    bool changed = false;
    for (int16_t i = 0; i < frame.CountEntries() && frame.entry(i)->is_valid(); ++i)
        if (frame.entry(i)->elldur >= from && frame.entry(i)->elldur <= to) changed |= visit(*frame.entry(i));
    return changed;
}

int folded(int degree, const EKeySig& key) {
    return (degree % key.scaleTones + key.scaleTones) % key.scaleTones;
}

// A root or bass in another key: the same tone, and the same sound or the same alteration.
void change_key(int& degree, int& alteration, const EKeySig& to, const EKeySig& from, bool keep_sound) {
    const int letter = degree + from.tonic_offset();
    degree = folded(letter - to.tonic_offset(), to);
    if (keep_sound) alteration += from.GetAlteration(letter) - to.GetAlteration(letter);
}

template <class Change>
void change_tones(ChordAssign& chord, Change change) {
    int degree = chord.root_degree(), alteration = chord.root_alteration();
    change(degree, alteration);
    chord.set_root_degree(degree);
    chord.set_root_alteration(alteration);
    degree = chord.bass_degree(), alteration = chord.bass_alteration();
    change(degree, alteration);
    chord.set_bass_degree(degree);
    chord.set_bass_alteration(alteration);
}

}  // namespace

bool TENTRY::Transpose_TENTRY_Diatonic(int16_t steps, const EKeySig& from, const EKeySig& to, bool down,
                                       bool keep, bool display) {
    if (is_rest() && !(display && is_fixed_rest(*this))) return false;
    const FETCH_TCD_PARAMS params(from, *this);
    const int distance = (down ? -steps : steps) + from.tonic_offset() - to.tonic_offset();
    return move_notes(*this, to, keep, display,
                      [&](ENOTE& note) { TransposeDiatonic(note, distance, params); });
}

bool TENTRY::Transpose_TENTRY_Chromatic(int16_t steps, int16_t alteration, const EKeySig& from,
                                        const EKeySig& to, bool down, bool keep, bool display) {
    if (is_rest()) return Transpose_TENTRY_Diatonic(steps, from, to, down, keep, display);
    const FETCH_TCD_PARAMS params(from, *this);
    const int sign = down ? -1 : 1;
    return move_notes(*this, to, keep, display, [&](ENOTE& note) {
        TransposeChromatic(note, sign * steps, sign * alteration, to, params);
    });
}

bool LTGRAF::Transpose_TGF_Diatonic(ODU from, ODU to, int16_t steps, const EKeySig& key_from,
                                    const EKeySig& key_to, bool down, bool display) {
    return visit_entries(*this, from, to, [&](TENTRY& entry) {
        return entry.Transpose_TENTRY_Diatonic(steps, key_from, key_to, down, false, display);
    });
}
bool LTGRAF::Transpose_TGF_Chromatic(ODU from, ODU to, int16_t steps, int16_t alteration, bool keep,
                                     const EKeySig& key_from, const EKeySig& key_to, bool down,
                                     bool display) {
    return visit_entries(*this, from, to, [&](TENTRY& entry) {
        return entry.Transpose_TENTRY_Chromatic(steps, alteration, key_from, key_to, down, keep, display);
    });
}

void LTGRAF::mask_ents(uint32_t mask, uint16_t mask2) {
    for (int16_t i = 0; i < CountEntries(); ++i) {
        entry(i)->flags &= mask | kValidEntry | kIgnoredEntry;
        entry(i)->flags2 &= mask2;
    }
}

void LTGRAF::tranmask(int16_t staff, int16_t measure, uint32_t mask, int16_t interval, uint16_t action,
                      const EKeySig& new_key, const EKeySig&, bool quiet) {
    if (action & kMirrorMasksFlags) mask_ents(mask, 0xFFFF);
    for (int16_t i = 0; action & kMirrorFixesStems && i < CountEntries(); ++i) {
        entry(i)->flags |= kStemFrozen;
        set_bits(entry(i)->flags, kStemUp, (action & kMirrorStemsUp) != 0);
    }
    if (!(action & kMirrorTransposes)) return;
    const bool changed = Transpose(interval, action & kMirrorChromatic, new_key, new_key, false, false);
    if (changed && !quiet) harm_const(staff, measure, false, &new_key, true);
}

void LTGRAF::trans_chords(int16_t mode, const EKeySig& new_key, const EKeySig& old_key) {
    // Keeps the letters, and in some modes the sound too. In the others chords follow the key.
    const bool keeps_letters = mode == 1 || mode == 2 || mode == 5, keeps_sound = mode == 2 || mode == 5;
    for (int16_t i = 0; keeps_letters && i < CountEntries(); ++i) {
        ChordAssign chord;
        for (int16_t n = 0; entry(i)->flags & kHasChords && chord.LoadChordAssign(entry(i)->entnum, n); ++n) {
            change_tones(chord, [&](int& degree, int& alteration) {
                change_key(degree, alteration, new_key, old_key, keeps_sound);
            });
            chord.SaveChordAssign(entry(i)->entnum, n);
        }
    }
}

// Steps of a key move with it, so that only chromatic intervals change a chord.
void ChordAssign::TransposeForDisplay(int16_t interval, bool chromatic, const EKeySig& from,
                                      const EKeySig& to) {
    if (!chromatic || !interval) return;
    FETCH_TCD_PARAMS params;
    params.key = from;
    change_tones(*this, [&](int& degree, int& alteration) {
        ENOTE note{pitch_code(degree, alteration), kNoteInUse};
        TransposeChromatic(note, interval_steps(interval), interval_alteration(interval), to, params);
        degree = folded(pitch_step(note.tcd), to);
        alteration = pitch_alteration(note.tcd);
    });
}
