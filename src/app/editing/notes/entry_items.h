#pragma once

#include <cstdint>

#include "app/editing/item_switches.h"
#include "app/editing/mass_edit.h"
#include "engine/score/frames/frame.h"

// What hangs on entries and their notes is copied to other entries, and deleted. Smart shapes are only
// copied inside of an SSEntryTransfer.

struct DetailCopy {
    EntryItems items = EntryItems::every();
    bool tuplets = false;  // even when they are among the items
    bool append = false;   // else a kind that is copied replaces what the entry has of it
    bool spelling = true;  // respelled notes stay so, also when note alterations aren't among the items
    ODU offset = 0;        // from the source's positions to the destination's
    const NoteIDMap* moved_notes = nullptr;
};

// From the entries in the source's span to those at the same times. The records are written at once; when
// the answer is true, the caller saves the destination.
bool CopyTGFDetails(const LTGRAF& source, const FramePlace& from, LTGRAF& destination, const FramePlace& to,
                    const DetailCopy& how);
// Stores the music of a frame once more, as new entries with all their details, in a layer that is empty.
void SaveCopyOfFrame(const TGRAF& source, const FramePlace& from, const FramePlace& to);

// Onto the same layer at another place.
void copy_eEdetail(const TMXREGION& region, const TMXMUSICPOINT& destination, const EntryItems& items,
                   int16_t layer, bool spelling);
// In the layers that are shown. Respelled notes stay so; with the stem alterations stems are set free.
void del_eEdetail(const TMXREGION& region, const EntryItems& items);
