#pragma once

#include <cstdint>

class LTGRAF;
struct TENTRY;

// The two ends of a slur are met one at a time when entries are copied. While a transfer is open the ends are
// noted; when the outermost one is over, and the frames are saved, each shape whose ends have both arrived is
// copied.
void BeginSSEntryTransfer();
void EndSSEntryTransfer();

class SSEntryTransfer {
public:
    SSEntryTransfer() { BeginSSEntryTransfer(); }
    ~SSEntryTransfer() { EndSSEntryTransfer(); }
    SSEntryTransfer(const SSEntryTransfer&) = delete;
    SSEntryTransfer& operator=(const SSEntryTransfer&) = delete;
};

// An entry was copied to one in `frame`. Without `append` that one loses the shapes that it had.
void LogSSEntryTransfer(const TENTRY& source, const TENTRY& destination, LTGRAF& frame, int16_t staff,
                        int16_t measure, bool append);

// The index of the note that was this note of that entry before; -1 when there is none.
int16_t FindOldNoteInfo(const TENTRY& entry, int16_t note, int32_t old_entry);

// Those of its lyrics stay.
void DeleteShapesOnEntry(int32_t entry);
