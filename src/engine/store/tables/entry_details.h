#pragma once

#include "engine/store/tables/keys.h"

// The detail records that hang on an entry, named by its number.

bool LoadEntryDetail(int16_t tag, int32_t entry, int16_t inci, DetailOut record, int16_t* count = nullptr);
bool ExistEntryDetail(int16_t tag, int32_t entry, int16_t inci = 0);
int16_t CountEntryDetailIncis(int16_t tag, int32_t entry);

bool SaveEntryDetail(int16_t tag, int32_t entry, int16_t inci, DetailIn record);
int16_t CreateEntryDetail(int16_t tag, int32_t entry, DetailIn record);
bool InsertEntryDetail(int16_t tag, int32_t entry, int16_t inci, DetailIn record);

bool DeleteEntryDetail(int16_t tag, int32_t entry, int16_t inci);
bool DeleteEntryDetailsMultiple(int16_t tag, int32_t entry, int16_t inci = 0);

bool CopyEntryDetailsAppend(int16_t tag, int32_t from, int32_t to);
bool CopyEntryDetailsReplace(int16_t tag, int32_t from, int32_t to);

// The record whose first word is the note's id: its inci, or -1.
int16_t LoadNoteDetail(int16_t tag, int32_t entry, int16_t note, DetailOut record, int16_t* count = nullptr);
// Writes the note's id into the first word. Answers the inci written over, -1 when the record is new.
int16_t SaveNoteDetail(int16_t tag, int32_t entry, int16_t note, DetailIn record);
bool DeleteNoteDetail(int16_t tag, int32_t entry, int16_t note);
