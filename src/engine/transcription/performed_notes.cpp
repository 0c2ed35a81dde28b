#include "engine/transcription/performed_notes.h"

#include <algorithm>
#include <tuple>

#include "engine/score/entries/note_details.h"
#include "engine/score/frames/frame.h"
#include "engine/score/performance/performance_data.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/pitch/spelling.h"
#include "engine/score/pitch/string_channels.h"
#include "engine/store/options/option_variables.h"

namespace {

SCRBRECORD as_written(const TENTRY& entry, ENOTE note, ODU offset, const EKeySig& key) {
    NoteGHRtoTHR(note, key, FETCH_TCD_PARAMS(key, entry));
    SCRBRECORD written =
        asm_pronote(offset + entry.elldur, offset + entry.end(), uint8_t(note.tcd), 0, 0, 0, note.noteFlags);
    written.noteId = written.sourceNoteId = int16_t(note.id());
    written.sourceEntry = entry.entnum;
    return written;
}

void add_performance(SCRBRECORD& note) {
    const PERFDATA played(note.sourceEntry, note.sourceNoteId);
    note.performedStart += ODU(played.startOffset);
    note.performedEnd += ODU(played.durationOffset);
    note.velocity = uint8_t(std::clamp(primeAMP + played.velocityOffset, 0, 127));
    TABALTER place;
    if (GetUseTabMidiChannels() && place.LoadTabAlter(note.sourceEntry, note.sourceNoteId) >= 0)
        note.channel = uint8_t(GetMidiStringChannel(place.string));
}

void pent_smeb(LTGRAF& frame, ScrbList& notes, bool append, bool as_played, ODU offset, const EKeySig& key) {
    if (!append) notes.clear();
    frame.ID_tgfnotes(true, &key);
    for (int16_t i = 0; const TENTRY* entry = frame.entry(i); ++i) {
        for (int n = entry->numNotes - 1; entry->is_note() && n >= 0; --n) {
            SCRBRECORD& note = notes.emplace_back(as_written(*entry, entry->notes[n], offset, key));
            note.entryIndex = i;
            if (as_played) add_performance(note);
        }
        if (as_played && entry->entnum) TABALTER::Delete(entry->entnum);
    }
    notes.protocal();
}

}  // namespace

SCRBRECORD asm_pronote(ODU start, ODU end, uint8_t key, uint8_t source, uint8_t velocity, uint8_t channel,
                       uint32_t flags) {
    SCRBRECORD note;
    note.performedStart = note.start = start;
    note.performedEnd = note.end = end;
    note.key = note.recordedKey = key;
    note.source = source;
    note.channel = channel;
    note.velocity = velocity;
    note.noteFlags = flags;
    return note;
}

void ScrbList::protocal(size_t first) {
    const auto before = [](const SCRBRECORD& a, const SCRBRECORD& b) {
        return std::tie(a.start, b.end, a.recordedKey) < std::tie(b.start, a.end, b.recordedKey);
    };
    const auto from = begin() + ptrdiff_t(std::min(first, size()));
    if (!std::is_sorted(from, end(), before)) std::stable_sort(from, end(), before);
}

size_t ScrbList::ChopPrimary(size_t index, ODU point) {
    const ODU start = at(index).start;
    if (point <= start) return index;
    ScrbList remainders;
    size_t behind = index;
    for (; behind < size() && at(behind).start == start && at(behind).end >= point; ++behind) {
        SCRBRECORD& note = at(behind);
        if (note.end == point) continue;
        SCRBRECORD& remainder = remainders.emplace_back(note);
        remainder.start = point;
        remainder.noteFlags |= kTieEnd;
        note.end = point;
        note.noteFlags |= kTieStart;
    }
    if (remainders.empty()) return behind;
    insert(begin() + ptrdiff_t(behind), remainders.begin(), remainders.end());
    protocal(index);
    return behind;
}

void tgf_smeb(LTGRAF& frame, ScrbList& notes, bool append, const EKeySig& key) {
    pent_smeb(frame, notes, append, false, 0, key);
}

void tgf_smeb_retranscribe(LTGRAF& frame, ScrbList& notes, bool append, ODU offset, const EKeySig& key) {
    pent_smeb(frame, notes, append, true, offset, key);
}

void DeleteTieStartNote(uint8_t key) {
    const auto found = std::ranges::find(TieStart, key, &SCRBRECORD::recordedKey);
    if (found != TieStart.end()) TieStart.erase(found);
}
