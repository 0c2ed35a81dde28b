#include "engine/score/frames/frame.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/pitch/spelling.h"

// Frames whose notes hold MIDI keys in place of pitch codes, while they are spelled anew.

void LTGRAF::ghr_keynums(const EKeySig& key) {
    for (int16_t i = 0; i < CountEntries() && entry(i)->is_valid(); ++i) {
        TENTRY& entry = *this->entry(i);
        for (int16_t n = 0; n < entry.numNotes; ++n) {
            NoteGHRtoTHR(entry.notes[n], key, FETCH_TCD_PARAMS(key, entry));
            entry.notes[n].set(kKeyFlags, false);
            entry.SetSpellEnharmonicallyOff(n, true);
        }
    }
}

void LTGRAF::thr_ghr(const EKeySig& key) {
    for (int16_t i = 0; i < CountEntries() && entry(i)->is_valid(); ++i)
        for (int n = 0; n < entry(i)->numNotes; ++n) note_th_gh(entry(i)->notes[n], key);
}
