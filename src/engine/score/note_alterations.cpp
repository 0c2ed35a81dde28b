#include "engine/score/note_alterations.h"

#include <cstring>

#include "engine/records/tags.h"
#include "engine/store/entry_details.h"

namespace {

// Two incis hold one alteration; its first word is the note's id.
template <class Alteration>
int16_t load_for_note(int16_t tag, int32_t entry, int16_t note, Alteration& out) {
    DETAILBLOCK halves[2];
    for (int16_t i = 0; LoadEntryDetail(tag, entry, int16_t(2 * i), &halves[0]); ++i) {
        if (int16_t(halves[0].words[0]) != note) continue;
        if (!LoadEntryDetail(tag, entry, int16_t(2 * i + 1), &halves[1])) break;
        std::memcpy(&out, halves, sizeof out);
        return i;
    }
    out = Alteration();
    out.noteID = note;
    return -1;
}

}  // namespace

int16_t NOTEALTER::LoadNoteAlter(int32_t entry, int16_t note) {
    return load_for_note(kNoteAlterationTag, entry, note, *this);
}
int16_t ACCIALTER::LoadAcciAlter(int32_t entry, int16_t note) {
    return load_for_note(kAccidentalAlterationTag, entry, note, *this);
}
