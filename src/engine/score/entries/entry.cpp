#include "engine/score/entries/entry.h"

#include <algorithm>
#include <utility>

#include "engine/score/entries/entry_chain.h"
#include "engine/score/performance/performance_data.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/pitch/pitch.h"
#include "engine/store/notices.h"
#include "engine/store/options/option_variables.h"

namespace {

// How notes were played is told against how they are written, which changes here.
void fit_performance(const TENTRY& entry, const HENTRY& stored) {
    // A copy is new, and was nothing else before.
    const bool becomes_grace_note =
        entry.IsGraceNote() && stored.flags & kNoteEntry && !(stored.flags & kGraceNote);
    const ODU shorter_by = std::max(ODU(stored.duration) - entry.duration, ODU(0));
    PERFDATA data;
    for (int16_t inci = 0; data.LoadPerfDataIncident(stored.entnum, inci); ++inci) {
        const PERFDATA before = data;
        const int16_t note = entry.FindNoteID(data.noteId);
        const bool was_tied_on = std::ranges::any_of(stored.notes, [&](const ENOTE& old) {
            return old.has(kNoteInUse) && old.has(kTieStart) && int16_t(old.id()) == data.noteId;
        });
        if (becomes_grace_note) {
            data.startOffset = data.durationOffset = 0;
        } else if (data.durationOffset < 0 && !(note >= 0 && entry.notes[note].has(kTieStart))) {
            // It ends when it was let go, or where it is written to. One that is tied on ends elsewhere; when
            // the rest of it goes, nothing may be left.
            data.durationOffset = int16_t(std::min(data.durationOffset + shorter_by.value, 0));
            if (was_tied_on && entry.duration.value + data.durationOffset <= data.startOffset)
                data.durationOffset = 0;
        }
        if (data != before) data.SavePerfData(stored.entnum, inci);
    }
}

}  // namespace

TENTRY& TENTRY::operator=(const HENTRY& stored) {
    *this = TENTRY();
    entnum = temp = stored.entnum;
    duration = ODU(stored.duration);
    posOffset = OVPU(stored.posOffset);
    flags = stored.flags;
    flags2 = stored.flags2;
    noteheadFont = OrvenaFonts[kFontNoteheads];
    // The notes themselves tell how many there are.
    while (numNotes < kMostNotes && stored.notes[numNotes].has(kNoteInUse)) {
        notes[numNotes] = storedNotes[numNotes] = stored.notes[numNotes];
        ++numNotes;
    }
    return *this;
}

int32_t TENTRY::SaveTENTRY(int32_t entry, int32_t previous, int32_t next) const {
    if (entry == 0) entry = CreateEntry();
    HENTRY stored, before, after;
    if (!stored.LoadEntry(entry)) return 0;
    if (!previous || !before.LoadEntry(previous)) previous = 0;
    if (!next || !after.LoadEntry(next)) next = 0;

    const bool linked = stored.prev == previous && (!previous || before.next == entry) &&
                        stored.next == next && (!next || after.prev == entry);
    if (!linked) {
        if (stored.prev || stored.next) {
            ClipEntry(entry);
            if (previous) before.LoadEntry(previous);
            if (next) after.LoadEntry(next);
        }
        stored.prev = previous;
        stored.next = next;
        const int32_t cut_off_next = previous ? std::exchange(before.next, entry) : 0;
        if (previous) before.SaveEntry();
        const int32_t cut_off_prev = next ? std::exchange(after.prev, entry) : 0;
        if (next) after.SaveEntry();
        // What was linked there ends, unless it has been linked elsewhere since.
        HENTRY lost;
        if (cut_off_next != entry && lost.LoadEntry(cut_off_next) && lost.prev == previous) {
            lost.prev = 0;
            lost.SaveEntry();
        }
        if (cut_off_prev != entry && lost.LoadEntry(cut_off_prev) && lost.next == next) {
            lost.next = 0;
            lost.SaveEntry();
        }
    }

    if (flags & kHasPerformanceData) fit_performance(*this, stored);
    stored.duration = saturated<int16_t>(duration.value);
    stored.posOffset = saturated<int16_t>(posOffset.value);
    stored.flags = flags | kValidEntry;
    stored.flags2 = flags2;
    stored.numNotes = std::min(CountNotes(), numNotes);
    std::fill(std::begin(stored.notes), std::end(stored.notes), ENOTE());
    for (int i = 0; i < stored.numNotes; ++i) {
        stored.notes[i] = notes[i];
        if (spellMask >> i & 1) stored.notes[i].tcd = storedNotes[i].tcd;
    }
    stored.SaveEntry();
    return entry;
}

int16_t TENTRY::CountNotes() const {
    const auto end = std::ranges::find_if(notes, [](const ENOTE& note) { return !note.has(kNoteInUse); });
    return int16_t(end - notes);
}

void TENTRY::SetNumNotes(int16_t n) {
    n = std::clamp<int16_t>(n, 0, kMostNotes);
    const size_t records = size_t(std::max<int16_t>(n, 1));
    if (!noteInfo.empty() && records > noteInfo.size()) noteInfo.resize(records);
    if (!tabNoteInfo.empty() && records > tabNoteInfo.size()) tabNoteInfo.resize(records);
    for (int i = std::min(numNotes, n); i < kMostNotes; ++i) {
        notes[i] = i < n ? ENOTE{0, kNoteInUse} : ENOTE();
        storedNotes[i] = ENOTE();
        SetSpellEnharmonically(int16_t(i), false);
    }
    numNotes = n;
}

int16_t TENTRY::CreateTGFNote(int16_t index) {
    if (numNotes >= kMostNotes) return numNotes;
    index = std::clamp<int16_t>(index, 0, numNotes);
    SetNumNotes(int16_t(numNotes + 1));
    const auto make_room = [&](auto* list) {
        std::move_backward(list + index, list + numNotes - 1, list + numNotes);
    };
    make_room(notes);
    make_room(storedNotes);
    notes[index] = storedNotes[index] = {0, kNoteInUse};
    const uint16_t below = uint16_t((1 << index) - 1);
    for (uint16_t* mask : {&spellMask, &wasSpellMask})
        *mask = uint16_t((*mask & below) | (*mask & ~below) << 1);
    ID_tgfentry(false);
    return numNotes;
}

int16_t TENTRY::FindNoteID(int16_t id) const {
    for (int16_t i = 0; i < numNotes; ++i)
        if (notes[i].id() == id) return i;
    return -1;
}

bool TENTRY::ID_tgfentry(bool update_store, const EKeySig* key) {
    if (is_rest()) {
        for (int i = 0; i < numNotes; ++i) notes[i].set_id(kRestNoteID);
        return false;
    }
    uint32_t used = 0;
    for (int i = 0; i < numNotes; ++i) {
        if (notes[i].id() == kRestNoteID) notes[i].set_id(kNoNoteID);
        used |= 1u << notes[i].id();
    }
    if (!(used & 1)) return false;

    HENTRY stored;
    if (update_store && !stored.LoadEntry(entnum)) return false;
    const EKeySig& in_key = key ? *key : GlobalKey_CMajor();
    bool changed = false;
    for (int i = 0; i < numNotes; ++i) {
        if (notes[i].id() != kNoNoteID) continue;
        int id = 1;
        while (used >> id & 1) ++id;
        if (update_store) {
            // Only the stored note that is the same one gets the id, too.
            const int16_t code = GetTCD(notes[i], FETCH_TCD_PARAMS(in_key, *this));
            const FETCH_TCD_PARAMS params(in_key, stored);
            const auto same = std::ranges::find_if(stored.notes, [&](const ENOTE& note) {
                return note.noteFlags == notes[i].noteFlags && GetTCD(note, params) == code;
            });
            if (same == std::end(stored.notes)) continue;
            same->set_id(id);
        }
        notes[i].set_id(id);
        used |= 1u << id;
        changed = true;
    }
    if (update_store && changed) stored.SaveEntry();
    return changed;
}

bool TENTRY::hlorder(const FETCH_TCD_PARAMS& params) {
    set_bits(flags2, kNotesOrdered, !GetPercussionOn());
    if (numNotes < 2) return false;
    ENOTE before[kMostNotes];
    std::ranges::copy(notes, before);
    if (!::hlorder(notes, numNotes, params)) return false;

    // What is kept for each note follows it.
    const TENTRY old = *this;
    uint32_t selected = 0;
    spellMask = wasSpellMask = 0;
    for (int i = 0; i < numNotes; ++i) {
        const int from = int(std::ranges::find(before, notes[i]) - before);
        before[from] = ENOTE{INT16_MIN, 0};  // equal notes without an id are each found once
        storedNotes[i] = old.storedNotes[from];
        if (!oldNoteIds.empty()) oldNoteIds[i] = old.oldNoteIds[from];
        spellMask |= uint16_t((old.spellMask >> from & 1) << i);
        wasSpellMask |= uint16_t((old.wasSpellMask >> from & 1) << i);
        selected |= (selNotes >> from & 1) << i;
    }
    if (IsSelectedEntry()) selNotes = selected;
    return true;
}

void TENTRY::SetElldur(ODU position, bool quiet) {
    if (elldur == position) return;
    if (!quiet && flags2 & kHasNoteExpressions) notices::times_changed(false);
    elldur = position;
}

void TENTRY::AllocNoteInfo() { noteInfo.assign(size_t(std::max<int16_t>(numNotes, 1)), {}); }
void TENTRY::AllocTabNoteInfo() { tabNoteInfo.assign(size_t(std::max<int16_t>(numNotes, 1)), {}); }
void TENTRY::AllocOldNoteIDs() { oldNoteIds.assign(kMostNotes, {}); }

void TENTRY::SetOldNoteInfo(int16_t index, int16_t id, int32_t entry) {
    if (index >= 0 && size_t(index) < oldNoteIds.size()) oldNoteIds[index] = {id, entry};
}
bool TENTRY::GetOldNoteInfo(int16_t index, int16_t& id, int32_t& entry) const {
    if (index < 0 || size_t(index) >= oldNoteIds.size()) return false;
    id = oldNoteIds[index].id;
    entry = oldNoteIds[index].entnum;
    return true;
}
