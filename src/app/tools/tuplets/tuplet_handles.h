#pragma once

#include <cstdint>

#include "app/tools/selection.h"

// The tuplets that start on one entry have six handles each in the selection table.

enum TupletHandle : int16_t {
    kWholeTupletHandle,
    kTupletNumberHandle,
    kTupletBracketHandle,
    kTupletSlopeHandle,
    kTupletLeftEndHandle,
    kTupletRightEndHandle,
};

// Which tuplet, and how it was drawn: SELECTIONS::aux of each handle.
struct TupSelection {
    int32_t entry = 0;
    int16_t index = 0, staff = 0, measure = 0;
    TupletHandle handle = kWholeTupletHandle;
    bool above = false;  // greater offsets raise it
    OVPU pushed = 0;     // up, from where its offsets put it, to get it out of the staff
};

inline const TupSelection& TupletOf(const SELECTIONS& handle) {
    return std::any_cast<const TupSelection&>(handle.aux);
}

// Anew; what was selected stays so. Entry 0 has none. `hidden`: they don't show.
void BuildTupletHandles(int32_t entry, bool hidden);
// Makes it the only selected one. Null when the tuplet has no handles.
const SELECTIONS* SelectTupletHandle(int32_t entry, int16_t index, TupletHandle handle = kWholeTupletHandle);
