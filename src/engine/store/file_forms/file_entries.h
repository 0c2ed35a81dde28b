#pragma once

#include <cstdint>

#include "engine/records/note.h"

// The entries of the current document as files have them: each in up to three pieces of the same size.
//
//     for (NEWENTRY piece; piece.NextEntryMember();) ... write the piece ...
//
//     when the file has the other byte order: piece.ConvertEntryWordOrder()
//     if (!piece.CreateFromFile()) ... the file is damaged ...
#pragma pack(push, 2)
struct NEWENTRY {
    int32_t entnum = 0;
    int16_t member = 0;  // which piece: 0 has the entry and two notes, 1 and 2 have five notes each
    uint8_t content[32] = {};

    // Steps to the next piece of the document, from a new one to the first.
    bool NextEntryMember();
    void ConvertEntryWordOrder();
    // Pieces of an entry come in their order. False when no document can hold such a piece.
    bool CreateFromFile() const;
};
#pragma pack(pop)
static_assert(sizeof(NEWENTRY) == 38);
