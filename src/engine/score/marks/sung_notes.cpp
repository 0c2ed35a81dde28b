#include "engine/score/marks/sung_notes.h"

#include <algorithm>

#include "engine/score/entries/entry_measures.h"

bool TakesSyllable(const HENTRY& entry) {
    return entry.flags & kNoteEntry && !(entry.flags & kGraceNote) &&
           !std::all_of(entry.notes, entry.notes + entry.numNotes,
                        [](const ENOTE& note) { return note.has(kTieEnd); });
}

std::optional<EntryPlace> NextSungNote(int16_t staff, EntryPlace from, int direction) {
    const uint32_t voice = HENTRY(from.entry).flags & kVoice2;
    for (LayerWalk walk(staff, LayerOfEntry(staff, from.measure, from.entry), from, direction); walk.next();)
        if ((walk.entry.flags & kVoice2) == voice && TakesSyllable(walk.entry)) return walk.place();
    return {};
}
