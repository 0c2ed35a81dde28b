#pragma once

#include <cstdint>

class LIBFILE;
struct MMMem;
struct TMXREGION;

// A clip comes into the score at the start of a region of the current part, on as many staves as it has from
// there down. Each call is one undoable step, and has its result shown. The region then is what was pasted,
// and is selected. False, and nothing has changed, when there was nothing to paste, the user cancelled or it
// has failed; a failure is told.

// In the place of the music there, or with `merge` false in front of it. Whole measures of all staves are
// inserted as measures.
bool DoInsertMergeMusic(TMXREGION& region, bool merge, const MMMem& switches, const LIBFILE& clip);
// From the clipboard's clip or that of drags, with the user's switches.
bool InsertMergeMusic(TMXREGION region, bool merge, bool drag = false);

// Copies side by side and below one another, in the place of the music there.
struct PASTE_MULTIPLE_DATA {
    bool fillAcross = false;  // to the end of the score
    bool fillDown = false;    // to the last staff
    uint16_t timesAcross = 1, timesDown = 1;
};
bool DoPasteMultiple(const PASTE_MULTIPLE_DATA& data, TMXREGION& region, const MMMem& switches, bool drag);
