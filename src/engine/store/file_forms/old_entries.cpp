#include "engine/store/file_forms/old_entries.h"

#include <algorithm>

#include "engine/store/document_store.h"
#include "engine/utility/files/byte_order.h"

namespace {

constexpr uint32_t kOldFlag = 0x00010000;  // means nothing today

ENOTE note_of(uint32_t word) { return {int16_t(word & 0xFFFF), word & 0xFFFF0000}; }

}  // namespace

bool is_lower_note(const ENOTE& a, const ENOTE& b) {
    const int step = pitch_step(a.tcd), other = pitch_step(b.tcd);
    return step != other ? step < other : pitch_alteration(a.tcd) < pitch_alteration(b.tcd);
}

void OLDENTRY::ReverseBytes() {
    for (int32_t* number : {&prev, &next, &is_continuation, &more_notes}) *number = reversed_bytes(*number);
    duration = reversed_bytes(duration);
    posOffset = reversed_bytes(posOffset);
    for (uint32_t* number : {&flags, &notes[0], &notes[1]}) *number = reversed_bytes(*number);
}

// The first piece has the highest number that can be free and the first free one; each leads to the next.
void OldEntries::drop_free_pieces() {
    const auto first = pieces_.find(0);
    if (first == pieces_.end()) return;
    const int32_t highest = first->second.prev;
    int32_t number = first->second.next;
    pieces_.erase(first);
    for (auto piece = pieces_.find(number); number <= highest && piece != pieces_.end();
         piece = pieces_.find(number)) {
        number = piece->second.next;
        pieces_.erase(piece);
    }
}

void OldEntries::ConvertEntryPool_Tmx30a1() {
    eDocRec* store = MakeCurrentStore();
    if (!store) return;
    store->entries.clear();
    drop_free_pieces();
    for (const auto& [number, head] : pieces_) {
        if (head.is_continuation || !(head.flags & kValidEntry) || number > EntryPool::kHighestInFiles)
            continue;
        HENTRY entry;
        entry.prev = head.prev;
        entry.next = head.next;
        entry.duration = head.duration;
        entry.posOffset = head.posOffset;
        entry.flags = head.flags & ~kOldFlag;
        const OLDENTRY* piece = &head;
        while (piece && entry.numNotes < kMostNotes) {
            int i = 0;
            for (; i < 2 && note_of(piece->notes[i]).has(kNoteInUse); ++i)
                entry.notes[entry.numNotes++] = note_of(piece->notes[i]);
            const auto more = pieces_.find(piece->more_notes);
            piece = i == 2 && piece->more_notes && more != pieces_.end() ? &more->second : nullptr;
        }
        std::stable_sort(entry.notes, entry.notes + entry.numNotes, is_lower_note);
        store->entries.save(number, entry);
    }
    pieces_.clear();
}
