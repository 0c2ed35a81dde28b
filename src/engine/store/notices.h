#pragma once

#include <cstdint>

#include "engine/containers/notice.h"

struct DOCUNDOINFO;
struct MeasureMove;

// What happens to documents and their records.
namespace notices {

// A document changed for the first time since it was saved, or is again as it was saved.
inline Notice<int16_t> dirty_flag_changed;

// Another part is current, and its windows are to show it.
inline Notice<> part_chosen;

// Measures of the current document came or went, also by undo and redo.
inline Notice<MeasureMove> measures_moved;

// Music sounds at other times than before; true: also in another order. Sent for each record, so hearing of
// it must cost next to nothing.
inline Notice<bool> times_changed;
// An edit that may have changed times is over. True: the view that shows times is to be drawn anew now.
inline Notice<bool> times_settled;

// The outermost edit of the current document is about to end. What a listener changes belongs to it.
inline Notice<> edit_ends;

// One step of several.
inline Notice<const DOCUNDOINFO&> step_undone, step_redone;
// Records are as they were at another time: after undo and redo, and after an edit was cancelled.
inline Notice<> records_restored;
// Undo or redo is over. `gUndoRedoChangeLog` tells what it touched.
inline Notice<> steps_played;

}  // namespace notices
