#include <algorithm>

#include "engine/score/entries/entry.h"
#include "engine/score/entries/entry_details.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/pitch/transposition.h"

// The notes of an entry: finding, adding and deleting them.

void TENTRY::DeleteTGFNote(int16_t index, bool delete_details, bool keep_selection) {
    if (index < 0 || index >= numNotes) return;
    uint32_t removed = 0;
    uint16_t removed2 = 0;
    if (entnum && delete_details) {
        ClearEnharmonicSpelling(index);
        DeleteNoteDetails(entnum, int16_t(notes[index].id()), ~0u, 0xFFFF, &removed, &removed2);
    }

    const auto close_gap = [&](auto* list) { std::move(list + index + 1, list + numNotes, list + index); };
    close_gap(notes);
    close_gap(storedNotes);
    const uint32_t below = (1u << index) - 1;
    const auto drop_bit = [&](uint32_t mask) { return (mask & below) | (mask >> 1 & ~below); };
    spellMask = uint16_t(drop_bit(spellMask));
    wasSpellMask = uint16_t(drop_bit(wasSpellMask));
    if (keep_selection && IsSelectedEntry()) selNotes = drop_bit(selNotes);
    SetNumNotes(int16_t(numNotes - 1));
    if (removed || removed2) ClearEmptyDetailFlags(entnum, flags, flags2, removed, removed2);
}

ENOTE* TENTRY::FindNote(int16_t code, const EKeySig& key, int16_t* index) {
    const FETCH_TCD_PARAMS params(key, *this);
    int16_t found = is_note() ? int16_t(0) : numNotes;
    while (found < numNotes && GetTCD(notes[found], params) != code) ++found;
    if (index) *index = found < numNotes ? found : int16_t(-1);
    return found < numNotes ? notes + found : nullptr;
}

bool TENTRY::fr_harmonic(int16_t step, int16_t alteration, const EKeySig& key, int16_t* index) {
    ENOTE note{0, kNoteInUse};
    AssembleTCD(note, step, alteration);
    note.set(kAccidentalShown, alteration != 0);
    if (is_rest()) {
        set_bits(flags, kFloatingRest, false);
        flags |= kNoteEntry;
        SetNumNotes(1);
        note.set_id(1);
        notes[0] = note;
        if (index) *index = 0;
        return true;
    }

    const FETCH_TCD_PARAMS params(key, *this);
    const int16_t new_step = fetch_tcd(note, params);
    if (numNotes == kMostNotes || std::any_of(notes, notes + numNotes, [&](const ENOTE& other) {
            return fetch_tcd(other, params) == new_step;
        }))
        return false;
    const int16_t place = numNotes;
    CreateTGFNote(place);
    note.set_id(notes[place].id());
    notes[place] = storedNotes[place] = note;
    re_second(key);
    if (index) *index = FindNoteID(int16_t(note.id()));
    return true;
}

void TENTRY::re_second(const EKeySig& key, bool use_key) {
    const FETCH_TCD_PARAMS params = use_key ? FETCH_TCD_PARAMS(key, *this) : FETCH_TCD_PARAMS();
    hlorder(params);
    ID_tgfentry(false);
    st_seconds(notes, numNotes, params);
}

// ---- stored entries

static int count_notes(const HENTRY& entry) { return std::clamp<int>(entry.numNotes, 0, kMostNotes); }

ENOTE* MatchTCD(HENTRY& entry, int16_t code, const FETCH_TCD_PARAMS& params) {
    ENOTE* const end = entry.notes + count_notes(entry);
    ENOTE* const found =
        std::find_if(entry.notes, end, [&](const ENOTE& note) { return GetTCD(note, params) == code; });
    return found == end ? nullptr : found;
}

// The first note that fits once all are moved by the interval.
template <class Fits>
static ENOTE* match_transposed(HENTRY& entry, const EKeySig& key, int16_t interval, bool chromatic,
                               Fits fits) {
    const FETCH_TCD_PARAMS params(key, entry);
    for (int i = 0; i < count_notes(entry); ++i) {
        ENOTE note = entry.notes[i];
        if (interval && chromatic)
            TransposeChromatic(note, interval_steps(interval), interval_alteration(interval), key, params);
        else if (interval)
            TransposeDiatonic(note, interval, params);
        if (fits(note, params)) return entry.notes + i;
    }
    return nullptr;
}

ENOTE* MatchMIDIKeyNum(HENTRY& entry, int16_t key_number, const EKeySig& key, int16_t interval,
                       bool chromatic) {
    return match_transposed(entry, key, interval, chromatic,
                            [&](const ENOTE& note, const FETCH_TCD_PARAMS& params) {
                                return key.ConvertNoteToMIDIKeyNumber(note, params) == key_number;
                            });
}
ENOTE* MatchScaleTone(HENTRY& entry, const EKeySig& key, int16_t code, int16_t interval, bool chromatic) {
    return match_transposed(
        entry, key, interval, chromatic,
        [&](const ENOTE& note, const FETCH_TCD_PARAMS& params) { return GetTCD(note, params) == code; });
}

int16_t GetNoteOffset(const HENTRY& entry, int16_t id) {
    for (int16_t i = 0; i < count_notes(entry); ++i)
        if (entry.notes[i].id() == id) return i;
    return -1;
}

bool ID_eEnotes(int32_t number, ENOTE* note, const EKeySig& key) {
    HENTRY stored;
    if (!stored.LoadEntry(number)) return false;
    TENTRY entry(stored);
    const bool changed = entry.ID_tgfentry(true, &key);
    const FETCH_TCD_PARAMS params(key, entry);
    for (int i = 0; note && i < entry.numNotes; ++i) {
        ENOTE same = entry.notes[i];
        same.set_id(note->id());
        if (GetTCD(same, params) != GetTCD(*note, params) || same.noteFlags != note->noteFlags) continue;
        note->set_id(entry.notes[i].id());
        break;
    }
    return changed;
}
