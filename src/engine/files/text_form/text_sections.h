#pragma once

#include <cstdint>

#include "engine/store/tables/entries.h"

// What the reader and the writer of the text form share.

enum OXF_SECTION : int {
    kOXFEndOfFile = 0,
    kOXFOthers,
    kOXFDetails,
    kOXFEntries,
    kOXFTexts,
    kOXFLyrics,
    kOXFHeader,
    kOXFEnd,     // the word behind a text
    kOXFRecord,  // any other word
};

// Says in the window that is open meanwhile which section it is; nothing for the others.
void oxf_report(OXF_SECTION section);

// An entry without its number and its notes.
#pragma pack(push, 2)
struct OXFEntryHead {
    int32_t prev = 0, next = 0;
    int16_t duration = 0, posOffset = 0;
    uint32_t flags = 0;
    uint16_t flags2 = 0;
    int16_t numNotes = 0;
};
#pragma pack(pop)
static_assert(sizeof(OXFEntryHead) == 20);
