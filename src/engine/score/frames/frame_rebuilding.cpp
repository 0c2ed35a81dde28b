#include "engine/score/entries/entry_chain.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/frames/frame.h"

// A frame made anew from the same music takes over what hung on the old one.

namespace {

// Grace notes come before the note at their time.
bool comes_before(const TENTRY& a, const TENTRY& b) {
    return a.elldur != b.elldur ? a.elldur < b.elldur : a.IsGraceNote() && !b.IsGraceNote();
}

void take_over(TENTRY& entry, const TENTRY& old) {
    constexpr uint32_t kOwn = kFloatingRest | kIgnoredEntry | kStemUp;
    constexpr uint32_t kEither = kVoice2 | kLaunchesVoice2 | kNoteEntry | kValidEntry;
    entry.entnum = old.entnum;
    entry.flags2 |= old.flags2;
    entry.flags = (entry.flags & (kOwn | kEither)) | (old.flags & ~kOwn);
}

// The details of a note follow it to its new id.
void move_note_details(const TENTRY& entry, NoteIDMap* map) {
    MOVE_NOTE_DETAILS_TABLE moves;
    bool any = false;
    for (int16_t n = 0; n < entry.numNotes; ++n) {
        int16_t old_id;
        int32_t old_entry;
        if (!entry.GetOldNoteInfo(n, old_id, old_entry) || old_entry != entry.entnum) continue;
        const int16_t id = int16_t(entry.notes[n].id());
        moves.Set(n, old_id, id);
        if (map) (*map)[{old_entry, old_id}] = {entry.entnum, id};
        any = true;
    }
    if (any && entry.entnum) moves.MoveNoteDetails(entry.entnum);
}

}  // namespace

void LTGRAF::remasktgf(const LTGRAF& other, NoteIDMap* map) {
    if (!CountEntries()) return;
    relDur(entry(0)->elldur, true);
    int16_t i = 0, old = 0;
    while (entry(i) && entry(i)->is_valid() && other.entry(old) && other.entry(old)->is_valid()) {
        if (comes_before(*other.entry(old), *entry(i)))
            DeleteStoredEntry(other.entry(old++)->entnum);
        else if (comes_before(*entry(i), *other.entry(old)))
            ++i;
        else
            take_over(*entry(i++), *other.entry(old++));
    }
    for (i = 0; i < CountEntries(); ++i) move_note_details(*entry(i), map);
}
