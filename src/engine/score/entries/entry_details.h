#pragma once

#include <cstdint>

#include "engine/records/item_kinds.h"

// Entry flags and the tags of the records that they announce; the tags end at 0. By EETAGS_INDEX.
struct EMASKTAGS {
    uint32_t flags = 0;
    uint16_t flags2 = 0;
    int16_t tags[10] = {};
    bool is_end() const { return !flags && !flags2; }
};
extern const EMASKTAGS eEtags[kDetailKinds + 1];

// Whether the entry has any record of a kind.
bool ExistEntryDetails(EETAGS_INDEX kind, int32_t entry);
// Deletes the kinds that the flags announce.
void DeleteEntryDetails(int32_t entry, uint32_t flags, uint16_t flags2);
// An entry that goes loses everything, whatever its flags say: its number is used again.
void DeleteAllEntryDetails(int32_t entry);
// Deletes the details of one note; answers the flags that may have lost their last record.
void DeleteNoteDetails(int32_t entry, int16_t note, uint32_t flags, uint16_t flags2,
                       uint32_t* removed = nullptr, uint16_t* removed2 = nullptr);
// How many incis such a detail takes; the first word of the first one is the note's id. 0: records of this
// tag belong to whole entries.
int16_t IncisOfNoteDetail(int16_t tag);
// Clears those of the flags `which` that announce no record any more.
void ClearEmptyDetailFlags(int32_t entry, uint32_t& flags, uint16_t& flags2, uint32_t which = ~0u,
                           uint16_t which2 = 0xFFFF);

// The items of measures, and of staves in measures; kind -1 ends a list.
struct MMASKTAGS {
    int32_t kind = -1;
    bool on = false;
};
extern const MMASKTAGS MeasureTags[kMeasureItems + 1];
extern const MMASKTAGS InstMeasTags[kStaffMeasureItems + 1];
