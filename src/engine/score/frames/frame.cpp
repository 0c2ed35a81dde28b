#include "engine/score/frames/frame.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <vector>

#include "engine/records/tags.h"
#include "engine/score/entries/entry_chain.h"
#include "engine/score/entries/entry_details.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/pitch/transposition.h"
#include "engine/score/staves/staff.h"
#include "engine/store/tables/entry_details.h"

LTGRAF::LTGRAF() { entries.AddItem(); }

int16_t LTGRAF::NextEntry(int16_t i) const {
    if (i < 0) return 0;
    const TENTRY* next = entry(int16_t(i + 1));
    return next && next->is_valid() ? int16_t(i + 1) : int16_t(-1);
}

int16_t LTGRAF::NextEntryVoice(int16_t i) const {
    if (i < 0) return 0;
    const TENTRY* from = entry(i);
    if (!from) return -1;
    int16_t next = int16_t(i + 1);
    if (from->launches_voice2())
        while (entry(next) && entry(next)->IsVoice2()) ++next;
    const TENTRY* found = entry(next);
    if (!found || !found->is_valid() || (from->IsVoice2() && !found->IsVoice2())) return -1;
    return next;
}

int16_t LTGRAF::PrevEntryVoice(int16_t i) const {
    const TENTRY* from = entry(i);
    if (!from || i <= 0) return -1;
    int16_t previous = int16_t(i - 1);
    if (from->IsVoice2()) return entry(previous)->IsVoice2() ? previous : int16_t(-1);
    while (previous >= 0 && entry(previous)->IsVoice2()) --previous;
    return previous;
}

int16_t LTGRAF::SearchTGF(int32_t number) const {
    for (int16_t i = 0; i < CountEntries(); ++i)
        if (entries.storage()[i].entnum == number) return i;
    return -1;
}

int16_t LTGRAF::elldur_tgf(ODU position, bool grace_notes) const {
    int16_t nearest = -1;
    int32_t least = 2;
    for (int16_t i = 0; i < CountEntries() && entry(i)->is_valid(); ++i) {
        if (entry(i)->IsGraceNote() && !grace_notes) continue;
        const int32_t distance = std::abs((position - entry(i)->elldur).value);
        if (distance < least) nearest = i, least = distance;
    }
    return nearest;
}

ODU LTGRAF::CalcTotalElapsedDuration() const {
    ODU end;
    for (int16_t i = 0; i < CountEntries() && entry(i)->is_valid(); ++i) end = std::max(end, entry(i)->end());
    return end;
}

bool LTGRAF::EntryIsInTuplet(int16_t index, int16_t* start) const {
    for (const TupletRec& tuplet : tuplets)
        if (tuplet.first <= index && index <= tuplet.last) {
            if (start) *start = tuplet.first;
            return true;
        }
    return false;
}

bool LTGRAF::Transpose(ODU from, ODU to, int16_t interval, bool chromatic, const EKeySig& key_from,
                       const EKeySig& key_to, bool down, bool display) {
    if (!interval) return false;
    const int sign = down ? -1 : 1;
    if (!chromatic)
        return Transpose_TGF_Diatonic(from, to, int16_t(sign * interval), key_from, key_to, false, display);
    return Transpose_TGF_Chromatic(from, to, int16_t(sign * interval_steps(interval)),
                                   int16_t(sign * interval_alteration(interval)), false, key_from, key_to,
                                   false, display);
}

bool LTGRAF::ID_tgfnotes(bool update_store, const EKeySig* key) {
    bool changed = false;
    for (int16_t i = 0; i < CountEntries() && entry(i)->is_valid(); ++i)
        changed |= entry(i)->ID_tgfentry(update_store, key);
    return changed;
}

void LTGRAF::ClearEntryNumbers() {
    for (TENTRY& entry : entries) entry.entnum = 0;
}

bool TGRAF::SetTGFSize(int16_t n) {
    const bool shrinks = n < CountEntries();
    if (n < 0 || !entries.SetSize(n + 1)) return false;
    if (shrinks) entries[n].Clear();
    return true;
}

int16_t TGRAF::AddTGFEntry(int16_t n) {
    const int16_t first = CountEntries();
    return n >= 0 && entries.AddItems(n, nullptr) >= 0 ? first : int16_t(-2);
}

int16_t TGRAF::AddTGFEntry(const TENTRY& added) {
    const int16_t index = CountEntries();
    return entries.InsertItems(index, 1, &added) ? index : int16_t(-1);
}

TENTRY* TGRAF::InsertTGFEntry(int16_t index) {
    return index >= 0 && index <= CountEntries() && entries.InsertItems(index, 1, nullptr) ? entry(index)
                                                                                           : nullptr;
}

TENTRY* TGRAF::DeleteTGFEntry(int16_t index, bool delete_record, bool delete_details, bool free_voice2) {
    const TENTRY* gone = entry(index);
    if (!gone) return nullptr;
    if (free_voice2 && gone->launches_voice2())
        for (int16_t i = int16_t(index + 1); entry(i) && entry(i)->IsVoice2(); ++i)
            set_bits(entry(i)->flags, kVoice2, false);
    if (delete_record && gone->entnum) {
        ClipEntry(gone->entnum);
        HENTRY::DeleteEntry(gone->entnum);
        if (delete_details) DeleteAllEntryDetails(gone->entnum);
    }
    entries.DeleteItems(index, 1);
    return entry(index);
}

void TGRAF::DeleteTGFEntries(int16_t index, int16_t n) {
    entries.DeleteItems(index, std::min<int32_t>(n, CountEntries() - index));
}

bool TGRAF::frame_tgf(int16_t staff, int16_t measure, uint16_t frame, bool quiet, const STAFFSPEC* definition,
                      bool apply_spelling) {
    SetTGFSize(0);
    tuplets.SetSize(0);
    created_.reset();

    FRAMESPEC record;
    if (!record.LoadFrameSpec(frame, 0)) return true;
    const ODU stored_start = record.start_offset();
    int16_t inci = 0;
    if (record.is_start_offset() && !record.LoadFrameSpec(frame, ++inci)) return false;
    std::vector<HENTRY> stored;  // small beside the entries that are worked with: these are made at once
    stored.reserve(16);
    do {
        if (!HENTRY::ExistEntry(record.lastEntry)) continue;
        for (EntryWalk walk(record.firstEntry, record.lastEntry); walk.next();) stored.push_back(walk.entry);
    } while (record.LoadFrameSpec(frame, ++inci));
    // A damaged file can have others. What time they take is unknown, so the frame ends before them.
    const auto is_valid = [](const HENTRY& entry) { return (entry.flags & kValidEntry) != 0; };
    stored.erase(std::ranges::find_if_not(stored, is_valid), stored.end());
    for (HENTRY& entry : stored)
        if (entry.flags & kNoteEntry && entry.numNotes == 0)  // a chord without heads, likewise
            entry.flags = (entry.flags & ~kNoteEntry) | kFloatingRest;
    if (stored.size() > INT16_MAX || !SetTGFSize(int16_t(stored.size()))) return false;
    std::ranges::copy(stored, entries.begin());

    STAFFSPEC loaded;
    if (!definition) loaded.LoadStaffSpec(staff, measure, 0), definition = &loaded;
    std::optional<EKeySig> key;
    const auto key_in_force = [&]() -> const EKeySig& {
        return key ? *key : key.emplace(staff, measure, definition);
    };
    bool ties_changed = false;
    const bool percussion = definition->is_percussion();
    for (int16_t i = 0; i < CountEntries(); ++i) {
        TENTRY& loaded_entry = *entry(i);
        ties_changed |= (loaded_entry.flags2 & kTieEndsChanged) != 0;
        set_bits(loaded_entry.flags2, kTieEndsChanged, false);
        if (!percussion && loaded_entry.flags2 & kNotesOrdered) continue;
        const StPercussion mode(*definition);
        loaded_entry.hlorder(FETCH_TCD_PARAMS(key_in_force(), loaded_entry));
    }
    if (quiet) return true;
    set_positions(measure, stored_start, false);
    if (ties_changed) harm_const(staff, measure, false, &key_in_force(), true);
    if (apply_spelling) ApplyEnharmonicSpelling(key_in_force());
    return true;
}

uint16_t TGRAF::fetch_GHFRAME(int16_t staff, int16_t measure, int16_t layer, bool force, GFHOLD* out,
                              bool quiet, const STAFFSPEC* definition) {
    SetTGFSize(0);
    tuplets.SetSize(0);
    GFHOLD cell;
    const bool found = cell.LoadGFHOLD(staff, measure);
    if (out) *out = cell;
    if (!found || layer < 0 || layer >= kLayers || (cell.flags & kMirrorCell && !force)) return 0;
    const uint16_t frame = cell.frames[layer];
    return frame && frame_tgf(staff, measure, frame, quiet, definition, true) ? frame : uint16_t(0);
}

bool GetFramesEntryBounds(int16_t staff, int16_t measure, int16_t layer, int32_t& first, int32_t& last) {
    const uint16_t frame = fetch_CURFRAME(staff, measure, false, layer);
    FRAMESPEC record;
    int16_t inci = 0;
    do {
        if (!frame || !record.LoadFrameSpec(frame, inci++)) return false;
    } while (record.is_start_offset());
    first = record.firstEntry;
    last = record.lastEntry;
    return true;
}
