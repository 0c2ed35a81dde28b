#include "engine/score/asks.h"
#include "engine/score/entries/entry.h"
#include "engine/store/current_document.h"

// The selected notes. Who selects something of an entry lets go what was selected of another.

bool TENTRY::IsSelectedEntry() const {
    return entnum && entnum == selEntNum && selDocument == CurrOrvenaDocClass::CurrentOrvenaDocument;
}

static uint32_t all_notes(const TENTRY& entry) { return (1u << entry.numNotes) - 1; }

static void select(const TENTRY& entry, uint32_t notes, bool on) {
    if (!entry.IsSelectedEntry()) {
        TENTRY::selDocument = CurrOrvenaDocClass::CurrentOrvenaDocument;
        TENTRY::selEntNum = entry.entnum;
        TENTRY::selNotes = 0;
    }
    set_bits(TENTRY::selNotes, notes, on);
    SetSimpleEntryCaret(entry.end());
}

bool TENTRY::GetNoteSelected(int16_t index) const {
    return IsSelectedEntry() && index >= 0 && index < kMostNotes && selNotes >> index & 1;
}
bool TENTRY::GetRestSelected() const { return IsSelectedEntry() && selNotes & kRestSelected; }
bool TENTRY::GetAllNotesSelected() const {
    return IsSelectedEntry() && numNotes && (selNotes & all_notes(*this)) == all_notes(*this);
}
bool TENTRY::GetAnyNoteOrRestSelected() const { return IsSelectedEntry() && selNotes; }

void TENTRY::SetNoteSelected(int16_t index, bool on) {
    if (index >= 0 && index < kMostNotes) select(*this, 1u << index, on);
}
void TENTRY::SetRestSelected(bool on) { select(*this, kRestSelected, on); }
void TENTRY::SetAllNotesSelected(bool on) { select(*this, all_notes(*this), on); }
