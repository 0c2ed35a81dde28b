#include "engine/store/file_forms/file_entries.h"

#include <algorithm>
#include <cstring>

#include "engine/store/document_store.h"
#include "engine/utility/files/byte_order.h"

namespace {

constexpr int kNotesInFirst = 2, kNotesInOthers = 5, kMembers = 3;

#pragma pack(push, 2)
struct FirstMember {
    int32_t prev, next;
    int16_t duration, posOffset;
    uint32_t flags;
    uint16_t flags2;
    int16_t numNotes;
    ENOTE notes[kNotesInFirst];
};
#pragma pack(pop)
static_assert(sizeof(FirstMember) == sizeof(NEWENTRY::content));

constexpr int first_note(int member) { return member ? kNotesInFirst + (member - 1) * kNotesInOthers : 0; }
int members(const HENTRY& entry) {
    return entry.numNotes <= kNotesInFirst ? 1 : entry.numNotes <= first_note(2) ? 2 : 3;
}

void reverse_notes(ENOTE* notes, int count) {
    for (ENOTE* note = notes; note < notes + count; ++note) {
        note->tcd = reversed_bytes(note->tcd);
        note->noteFlags = reversed_bytes(uint32_t(note->noteFlags));
    }
}

}  // namespace

bool NEWENTRY::NextEntryMember() {
    const eDocRec* store = FindCurrentStore();
    if (!store) return false;
    HENTRY entry;
    if (entnum && store->entries.load(entnum, entry) && member + 1 < members(entry)) {
        ++member;
    } else {
        entnum = store->entries.first_from(entnum + 1);
        member = 0;
        if (!store->entries.load(entnum, entry)) return false;
    }
    if (member) {
        std::memset(content, 0, sizeof content);
        std::memcpy(content, entry.notes + first_note(member), kNotesInOthers * sizeof(ENOTE));
        return true;
    }
    const FirstMember first{entry.prev,  entry.next,   entry.duration, entry.posOffset,
                            entry.flags, entry.flags2, entry.numNotes, {entry.notes[0], entry.notes[1]}};
    std::memcpy(content, &first, sizeof content);
    return true;
}

void NEWENTRY::ConvertEntryWordOrder() {
    entnum = reversed_bytes(int32_t(entnum));
    member = reversed_bytes(member);
    if (member) {
        ENOTE notes[kNotesInOthers];
        std::memcpy(static_cast<void*>(notes), content, sizeof notes);
        reverse_notes(notes, kNotesInOthers);
        std::memcpy(content, notes, sizeof notes);
        return;
    }
    FirstMember first;
    std::memcpy(static_cast<void*>(&first), content, sizeof first);
    first.prev = reversed_bytes(int32_t(first.prev));
    first.next = reversed_bytes(int32_t(first.next));
    first.duration = reversed_bytes(first.duration);
    first.posOffset = reversed_bytes(first.posOffset);
    first.flags = reversed_bytes(uint32_t(first.flags));
    first.flags2 = reversed_bytes(first.flags2);
    first.numNotes = reversed_bytes(first.numNotes);
    reverse_notes(first.notes, kNotesInFirst);
    std::memcpy(content, &first, sizeof first);
}

bool NEWENTRY::CreateFromFile() const {
    eDocRec* store = MakeCurrentStore();
    if (!store || entnum <= 0 || entnum > EntryPool::kHighestInFiles || member < 0 || member >= kMembers)
        return false;
    HENTRY entry;
    const bool exists = store->entries.load(entnum, entry);
    if (member) {
        if (!exists) return false;
        const int from = first_note(member), to = std::min<int>(from + kNotesInOthers, entry.numNotes);
        if (from >= to) return true;
        std::memcpy(static_cast<void*>(entry.notes + from), content, (to - from) * sizeof(ENOTE));
    } else {
        FirstMember first;
        std::memcpy(static_cast<void*>(&first), content, sizeof first);
        if (first.numNotes < 0 || first.numNotes > kMostNotes) return false;
        if (exists) return true;
        entry.prev = first.prev;
        entry.next = first.next;
        entry.duration = first.duration;
        entry.posOffset = first.posOffset;
        entry.flags = first.flags;
        entry.flags2 = first.flags2;
        entry.numNotes = first.numNotes;
        std::copy_n(first.notes, std::min<int>(first.numNotes, kNotesInFirst), entry.notes);
    }
    store->entries.save(entnum, entry);
    return true;
}
