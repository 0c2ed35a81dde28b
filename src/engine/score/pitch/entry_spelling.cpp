#include "engine/score/entries/entry.h"
#include "engine/score/entries/entry_details.h"
#include "engine/score/entries/note_alterations.h"
#include "engine/score/pages/parts.h"
#include "engine/store/current_document.h"

// Notes shown as their enharmonics. The note's alteration record says so; spellMask mirrors it while the
// working notes carry the shown pitches.

namespace {

bool is_note_index(int index) { return index >= 0 && index < kMostNotes; }

}  // namespace

bool TENTRY::GetSpellEnharmonically(int16_t index, bool from_store) const {
    if (!is_note_index(index)) return false;
    if (!from_store) return spellMask >> index & 1;
    return is_note() && flags & kHasNoteAlterations &&
           NOTEALTER(entnum, int16_t(notes[index].id())).flags & kNoteIsRespelled;
}
void TENTRY::SetSpellEnharmonically(int16_t index, bool on) {
    if (is_note_index(index)) set_bits(spellMask, 1 << index, on);
}
bool TENTRY::GetWasSpellEnharmonically(int16_t index) const {
    return is_note_index(index) && wasSpellMask >> index & 1;
}
void TENTRY::SetWasSpellEnharmonically(int16_t index, bool on) {
    if (is_note_index(index)) set_bits(wasSpellMask, 1 << index, on);
}

void TENTRY::ToggleSpellEnharmonically(int16_t id, bool in_store, bool force) {
    const int16_t index = FindNoteID(id);
    if (!in_store) return SetSpellEnharmonically(index, !GetSpellEnharmonically(index, false));
    if (!entnum) return;

    NOTEALTER alteration(entnum, id);
    alteration.flags ^= kNoteIsRespelled;
    const bool respelled = alteration.flags & kNoteIsRespelled;
    if (alteration.IsDefaultNoteAlter(entnum, id)) {
        NOTEALTER::Delete(entnum, id);
        ClearEmptyDetailFlags(entnum, flags, flags2, kHasNoteAlterations, 0);
    } else {
        alteration.SaveNoteAlter(entnum, force);
        flags |= kHasNoteAlterations;
    }
    SetSpellEnharmonically(index, respelled);
    if (respelled) SetWasSpellEnharmonically(index, true);
}

bool TENTRY::SetSpellEnharmonicallyOff(int16_t index, bool in_store) {
    if (!GetSpellEnharmonically(index, in_store)) return false;
    ToggleSpellEnharmonically(int16_t(notes[index].id()), in_store);
    return true;
}

void TENTRY::ClearEnharmonicSpelling(int16_t index) {
    if (!is_note() || !(flags & kHasNoteAlterations)) return;
    for (const int16_t part : ScoreAndParts()) {
        const StCurrentPart scope(part);
        SetSpellEnharmonicallyOff(index, true);
    }
}
