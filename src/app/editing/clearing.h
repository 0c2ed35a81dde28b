#pragma once

#include "app/editing/mass_edit.h"

// Music goes, and its measures stay.

// What becomes of the entries in a measure that is only partly selected.
enum class Gap {
    kRests,   // rests take their time
    kClosed,  // what follows in the measure moves up
};

// The entries alone, with the ties that lead to them. Clefs stay, and so do the beats of the tap-tempo staff.
// With a Progress there is a step for each measure, and false means that the user cancelled.
bool DeleteGFHOLD(const TMXREGION& region, Reach reach, Gap gap, Progress* progress = nullptr);

// The entries and all that hangs on the staves there; with all staves in whole measures their repeats too.
// One undoable step; false, and nothing has happened, when the user cancels.
[[nodiscard]] bool MMEraseRegion(const TMXREGION& region, Gap gap, bool tempo_too);
// Whole measures become like new ones: empty, with the key and metre of the measure before.
[[nodiscard]] bool MMClearRegion(const TMXREGION& region, Reach reach);
// Before the notes of a region go: the slurs that lead out of it go on between those that stay.
void ShortenSlurs(const TMXREGION& region, Reach reach);
