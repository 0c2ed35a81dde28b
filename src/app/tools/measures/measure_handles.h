#pragma once

#include <cstdint>
#include <vector>

#include "app/tools/selection.h"

// The measure tool's records in the selection table. All have their measure in `cmper1`.

enum class MeasureHandle {
    kWidth,       // on the right barline of a measure, or of a rest that stands for several
    kFrontSpace,  // where its music begins
    kBackSpace,   // and where it ends
    kNumber,      // `cmper2` is the staff, `inci` the lasting number of its region
};
MeasureHandle KindOf(const SELECTIONS& handle);

inline bool IsMeasureNumberSel(const SELECTIONS* handle) {
    return handle && KindOf(*handle) == MeasureHandle::kNumber;
}
inline bool IsMeasureAttributeSel(const SELECTIONS* handle) {
    return handle && KindOf(*handle) == MeasureHandle::kWidth;
}

// A stored setting: whether the spaces before and behind the music have handles.
inline bool ShowMeasSpacingHandles = false;

// Those of the current page; what was selected stays so. Hidden ones serve another tool's selection.
void BuildMeasureToolHandles(bool hidden = false);

// Copies, in the order of the score: the table changes whenever the page is drawn.
std::vector<SELECTIONS> SelectedHandles(MeasureHandle kind);

// Of all that a rubber band has caught, only the kind of the handle nearest to this place stays selected.
void KeepKindNearestTo(EHPOINT place);

// The last one of the rest that the view shows in its place, or the measure itself.
int16_t LastMeasureShownWith(int16_t measure);
