#pragma once

#include <cstdint>
#include <set>
#include <utility>

#include "engine/records/region.h"
#include "engine/score/frames/frame.h"

class ScrbList;
struct FramePlace;

// Notes go from one staff and measure to another, within one layer and inside the caller's edit.

enum EntryMoverOperation : int32_t {
    kCopyReplacing = 1,
    kCopyMerging = 2,  // the notes of both are written down anew, as if they were played together
    kMoveReplacing = 3,
    kMoveMerging = 4,
    kCrossToStaff = 5,  // what ncrosser does
    kCopyBefore = 6,
    kCopyAfter = 7,
    kDeleteNotes = 8,
};

using PickedNotes = std::set<std::pair<int32_t, int16_t>>;  // entries, and ids of their notes

// `picked` null: all notes. False when the source is no staff.
bool emover(const TMXMUSICPOINT& source, const TMXMUSICPOINT& destination, EntryMoverOperation operation,
            const PickedNotes* picked, int16_t layer);
// They are drawn on the destination's staff from now on, or again on their own. Whether anything changed.
bool ncrosser(const TMXMUSICPOINT& source, const TMXMUSICPOINT& destination, int16_t layer,
              const PickedNotes& picked);

// ---- for all who write notes down anew

// Whether an entry starts a tuplet; with `remove` none does afterwards.
bool kill_tupls(LTGRAF& frame, bool remove);
// Stores what of the notes lies in the measure in the place of its music, and answers that frame. An entry of
// `old`, which is that music or some of it, keeps its number and all that hangs on it where a new one begins
// at its time. Only with `quantize` are there tuplets. `moved` learns which note became which.
TGRAF RewriteFrame(ScrbList notes, TGRAF old, const FramePlace& place, bool quantize, bool key_changed,
                   NoteIDMap* moved = nullptr);
