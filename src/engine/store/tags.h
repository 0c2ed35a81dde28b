#pragma once

#include <cstdint>

#include "engine/records/tags.h"

// Every record is filed under a tag that says what it is: other records from 1, detail records from 1000,
// texts 2001 to 2007. Tag 0 stands for no tag.

constexpr int16_t kFirstDetailTag = 1000;

// The document's numbered options, 1 to 99, lie under tags of their own.
constexpr int16_t MakeGlobalNumericTag(int option) { return static_cast<int16_t>(option + 14); }
constexpr int16_t kFirstGlobalNumericTag = MakeGlobalNumericTag(1),
                  kLastGlobalNumericTag = MakeGlobalNumericTag(99);
constexpr bool IsGlobalNumericTag(int16_t tag) {
    return tag >= kFirstGlobalNumericTag && tag <= kLastGlobalNumericTag;
}

// Working records live as long as the document is open: undo and files pass them over.
constexpr bool IsWorkingTag(int16_t tag) { return (tag >= 1 && tag <= 14) || (tag >= 1001 && tag <= 1006); }

// Working records and the file's header change without the user's doing.
constexpr bool MarksDocumentChanged(int16_t tag) { return !IsWorkingTag(tag) && tag != kFileHeaderTag; }

// Older documents and the text form of documents name tags by two characters, the first in the high byte.
// 0 when there is no such tag.
int16_t OldToNewOtherTag(int16_t code);
int16_t NewToOldOtherTag(int16_t tag);
int16_t OldToNewDetailTag(int16_t code);
int16_t NewToOldDetailTag(int16_t tag);
// The codes in ascending order, by index from 0; 0 after the last.
int16_t GetOldOtherTag(int index);
int16_t GetOldDetailTag(int index);
