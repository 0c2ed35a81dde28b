#include "app/pictures/foreign/import_note.h"

#include "engine/score/entries/durations.h"
#include "engine/score/entries/note_alterations.h"
#include "engine/score/frames/frame.h"
#include "engine/score/pitch/clefs.h"
#include "engine/score/pitch/pitch.h"
#include "engine/store/options/option_variables.h"

namespace ImportDocumentLibrary {

TENTRY* ImportNote::Create(bool hidden_gap) {
    if (duration <= 0 || duration > kLongestNote) return nullptr;
    if (voice != kAnyVoice) return place_in(voice, hidden_gap);
    for (int16_t other = 0; other < HeldStaff::kVoices; ++other)
        if (!document.FindEntry(staff, measure, other, key, true))
            if (TENTRY* placed = place_in(other, hidden_gap)) return placed;
    return nullptr;
}

// Stored at once, so that what hangs on it finds it.
TENTRY* ImportNote::place_in(int16_t in_voice, bool hidden_gap) {
    TGRAF* music = document.StaffNeeded(staff, measure, in_voice);
    TENTRY* entry = music ? place(*music, hidden_gap) : nullptr;
    if (!entry) return nullptr;
    document.staves.FindStaff(staff)->Store(measure, in_voice);
    return finish(*entry);
}

TENTRY* ImportNote::place(TGRAF& music, bool hidden_gap) {
    ODU end;
    for (int16_t i = 0; TENTRY* entry = music.entry(i); ++i) {
        if (entry->IsGraceNote()) continue;
        if (by_time && position < end) return nullptr;
        if (!grace &&
            (by_time ? position == end && entry->duration == duration : placement_key(*entry) == key))
            return join(*entry) ? entry : nullptr;
        end += entry->actdur;
    }
    if (!by_time) return append(music, end);
    const ODU gap = position - end;
    if (gap < 0 || gap > kLongestNote) return nullptr;
    if (gap > 0 && fills_gap) {
        TENTRY filler;
        filler.flags = kValidEntry | kFloatingRest | (hidden_gap ? kIgnoredEntry : 0u);
        filler.flags2 = hidden_gap ? kNotPlayedEntry : 0;
        filler.elldur = end;
        filler.duration = filler.actdur = gap;
        music.AddTGFEntry(filler);
    }
    return append(music, position);
}

TENTRY* ImportNote::append(TGRAF& music, ODU at) {
    TENTRY entry;
    entry.flags = kValidEntry | (rest ? kFloatingRest : kNoteEntry) | (beamed ? 0u : kBeamStart);
    entry.elldur = at;
    entry.duration = duration;
    entry.actdur = grace ? ODU(0) : actual == 0 ? duration : actual;
    entry.temp = uint16_t(key);
    join(entry);
    return music.entry(music.AddTGFEntry(entry));
}

bool ImportNote::join(TENTRY& entry) const {
    if (rest) return true;
    if (entry.is_rest()) {
        entry.SetNumNotes(0);
        set_bits(entry.flags, kFloatingRest, false);
        entry.flags |= kNoteEntry;
    }
    const int16_t notes = entry.numNotes;
    if (entry.CreateTGFNote(0) == notes) return false;
    set_pitch(entry, entry.notes[0]);
    entry.storedNotes[0] = entry.notes[0];
    if (grace) entry.flags |= kGraceNote;
    if (notehead) entry.flags |= kHasNoteAlterations;
    return true;
}

void ImportNote::set_pitch(const TENTRY& entry, ENOTE& note) const {
    constexpr int kFirstLedgerLine = -10;  // below the staff, from its top line
    const int16_t in = document.staves.Staff2Inst(staff);
    const EKeySig in_force(in, measure);
    const CLEFDEF& clef = ClefChart[GetTransposedClef(in, measure, entry.elldur)];
    const int from_middle_c = kFirstLedgerLine + height - clef.middleC;
    const int wanted = accidental == kImportedNatural ? 0 : accidental;
    const int alteration = accidental ? wanted - in_force.GetAlteration(from_middle_c) : 0;
    AssembleTCD(note, from_middle_c - in_force.tonic_offset(), alteration);
    note.set(kAccidentalShown, accidental || shows_accidental);
}

TENTRY* ImportNote::finish(TENTRY& entry) const {
    const ENOTE* note = rest ? nullptr : entry.notes;
    if (note && notehead) {
        NOTEALTER alteration(entry.entnum, int16_t(note->id()));
        alteration.character = notehead;
        alteration.SaveNoteAlter(entry.entnum, int16_t(note->id()), false);
    }
    document.SetCurrentEntry(entry, note);
    return &entry;
}

TENTRY* ImportNote::Join(TENTRY& entry) const { return join(entry) ? finish(entry) : nullptr; }

}  // namespace ImportDocumentLibrary
