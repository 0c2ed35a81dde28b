#pragma once

#include <cstdint>
#include <set>
#include <utility>

#include "engine/records/region.h"

class EKeySig;
class LTGRAF;
class ScrbList;
class TGRAF;
struct TIMESIG;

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

// ---- the steps of merging, within a SaveTranscriptionSettings

// Whether an entry starts a tuplet; with `remove` none does afterwards.
bool kill_tupls(LTGRAF& frame, bool remove);
// The beats of the measure become the grid, if the frame has tuplets or with `force`; answers whether.
bool prep_FQ(LTGRAF& frame, bool force, int16_t measure, const TIMESIG& metre);
// Fills the frame with what of the notes lies in the measure. `quantize` needs that grid.
void em_krunch(int16_t staff, int16_t measure, ScrbList& notes, TGRAF& frame, bool quantize, bool key_changed,
               const EKeySig& key, const TIMESIG& metre);
// Gives that frame the tuplets of the grid; the caller saves it.
void em_tuplize(TGRAF& frame, ScrbList& notes, int16_t staff, int16_t measure);
