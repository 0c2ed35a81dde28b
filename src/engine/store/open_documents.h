#pragma once

#include <cstdint>

#include "engine/records/region.h"
#include "engine/store/current_document.h"
#include "engine/utility/files/file_object.h"

// The documents that are open, by numbers from 1 on. A number is never given to another document.

// What is known about a document besides its records.
struct ORVENA_DOCUMENT {
    ORVENAFILE file;        // it was read from or saved to; without a name as long as there is none
    TMXREGION savedRegion;  // what was selected when another document became current
    int16_t savedRegionPart = 0;
    int16_t savedPart = 0;  // that was current then

    ORVENA_DOCUMENT() = default;
    explicit ORVENA_DOCUMENT(int16_t document) { GetOrvenaDocumentRecord(document); }
    // False, and a new record, when no such document is open.
    bool GetOrvenaDocumentRecord(int16_t document);
    // Nothing happens when no such document is open.
    void SaveOrvenaDocumentRecord(int16_t document) const;
};

// Opens an empty document and makes it current. Answers its number; 0 when there can't be more.
int16_t NewOrvenaDocument();
// Makes another document current, or none with 0: its selection, its part and its options come back. Answers
// the number of the one that was current before, the same when it still is; below 0, with no document
// current, when no such document is open.
int16_t ActivateOrvenaDocument(int16_t document);
// While this is alive the current document is being read: its records aren't in today's form yet, and the
// variables of options aren't what they say. Another document can be current for a moment all the same, as
// when its window paints; both then wait as they are.
class StReadingDocument {
public:
    StReadingDocument();
    ~StReadingDocument();
    StReadingDocument(const StReadingDocument&) = delete;
    StReadingDocument& operator=(const StReadingDocument&) = delete;

private:
    int16_t before_;
};
// Forgets a document with all that it holds, saved or not.
void CloseOrvenaDocument(int16_t document);

// The next open document after a number; 0 stands before the first, and is the answer after the last.
int16_t GetNextOrvenaDocument(int16_t document);
// The document that a file is open in; 0 for none.
int16_t FindOrvenaDocument(const ORVENAFILE& file, int16_t except = 0);

EDIRTYFLAG GetOrvenaDocumentDirtyFlag(int16_t document);
void SetOrvenaDocumentDirtyFlag(int16_t document, EDIRTYFLAG flag);
int CountDirtyDocuments();
