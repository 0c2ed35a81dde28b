#include "engine/score/marks/sung_notes.h"

#include "engine/score/entries/entry_measures.h"
#include "engine/score/entries/note_details.h"

bool TakesSyllable(const HENTRY& entry) {
    return entry.flags & kNoteEntry && !(entry.flags & kGraceNote) &&
           !IsOnlyTiedTo({entry.notes, size_t(entry.numNotes)});
}

std::optional<EntryPlace> NextSungNote(int16_t staff, EntryPlace from, int direction) {
    const uint32_t voice = HENTRY(from.entry).flags & kVoice2;
    for (LayerWalk walk(staff, LayerOfEntry(staff, from.measure, from.entry), from, direction); walk.next();)
        if ((walk.entry.flags & kVoice2) == voice && TakesSyllable(walk.entry)) return walk.place();
    return {};
}
