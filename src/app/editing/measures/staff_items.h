#pragma once

#include "app/editing/item_switches.h"
#include "app/editing/mass_edit.h"

// What a staff has in a measure beside its entries: texts, expressions, smart shapes that hang on measures,
// ossias, pictures, MIDI data and the places of measure numbers. The measures' flags are kept true.

// Of whole measures; the items replace those of their kind.
void CopySelectedInstMeasDetails(const TMXREGION& region, const TMXMUSICPOINT& destination,
                                 const StaffMeasureItems& items);

// What lies inside the region: a shape with both ends, the place of a number with its whole measure.
void DeleteSelectedInstMeasDetails(const TMXREGION& region, const StaffMeasureItems& items,
                                   Reach reach = Reach::kSelection);
inline void DeleteInstMeasDetails(const TMXREGION& region, Reach reach) {
    DeleteSelectedInstMeasDetails(region, StaffMeasureItems::every(), reach);
}
