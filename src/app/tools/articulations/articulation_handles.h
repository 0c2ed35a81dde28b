#pragma once

#include <cstdint>

#include "app/tools/selection.h"

// Each articulation on the current page has a handle in the selection table; a row or a
// column has a second one at its end, right behind the first. `inci` is the number of the assignment.

enum ArticHandleKind : int16_t { kArticMainHandle, kArticColumnEnd, kArticRowEnd };

// SELECTIONS::aux of each.
struct ArticSelectStuff {
    int16_t staff = 0, measure = 0;
    int32_t scale = 10000;  // of the staff, hundredths of a percent
    EPOINT start, end;      // as drawn, in the units of the staff
    bool column = false;
    bool countsDown = false;        // a greater offset lowers it
    OVPU pushed;                    // up, from where its offset puts it
    bool hangsUnlessMoved = false;  // below its voice, while it has the first offset of its definition
};

inline ArticHandleKind ArticKindOf(const SELECTIONS& handle) { return ArticHandleKind(handle.data[0]); }
inline const ArticSelectStuff& ArticStuffOf(const SELECTIONS& handle) {
    return std::any_cast<const ArticSelectStuff&>(handle.aux);
}

// Anew; what was selected stays so. `hidden`: they don't show.
void BuildArticSelections(bool hidden);

// The main handle of an assignment; null when it has none.
SELECTIONS* FindArticHandle(int32_t entry, int16_t index);
