#pragma once

#include <cstdint>

#include "engine/records/entry_flags.h"
#include "engine/records/note.h"

// An entry as the document keeps it: a note, a chord or a rest. The entries of one staff and layer form a
// chain through all measures.
struct HENTRY {
    int32_t entnum = 0;  // 0 = none
    int32_t prev = 0, next = 0;
    int16_t duration = 0;   // as written, ODU
    int16_t posOffset = 0;  // moved by hand, OVPU
    uint32_t flags = 0;     // EntryFlag
    uint16_t flags2 = 0;    // EntryFlag2
    int16_t numNotes = 0;
    ENOTE notes[kMostNotes];

    HENTRY() = default;
    explicit HENTRY(int32_t entry) { LoadEntry(entry); }

    bool LoadEntry(int32_t entry);
    // Equal contents are neither logged nor written.
    void SaveEntry() const;
    // Stores the record under a number, 0 takes a new one. Answers it, also in `entnum`.
    int32_t CreateEntry(int32_t entry);
    static bool ExistEntry(int32_t entry);
    static bool DeleteEntry(int32_t entry);

    bool operator==(const HENTRY&) const = default;
};
static_assert(sizeof(HENTRY) == 96);

// A new, empty entry.
int32_t CreateEntry();
// All entries in the order of their numbers; start with 0, or backwards with 0x7FFFFFFF. 0 at the end.
int32_t GetNextEntryNumber(int32_t entry);
int32_t GetPrevEntryNumber(int32_t entry);
