#pragma once

#include <cstdint>

#include "engine/records/rectangles.h"
#include "engine/score/staves/staff_record.h"

// All work on the view of the current window. Cells are named by their index on the current page; -1 = none.

// ---- bringing music into sight

// With margins in dots around the cell; without, 25 above and below. Answers the cell's index afterwards.
int16_t ScrollImtIntoView(int16_t cell, const EHRECT* margins = nullptr, bool redraw = true,
                          bool force_redraw = false);

// Whether enough of it shows to see what changes there.
bool IsImtInSight(int16_t cell);

enum MTM : int32_t {
    kThisMeasure = 0,
    kMeasureBefore = 1,
    kMeasureAfter = 2,
    kStaffAbove = 3,
    kStaffBelow = 4,
};
// Turns pages where that is needed. Answers the cell; `track` is the kind of staff looked for above or below.
int16_t MoveToMeasure(int16_t staff, int16_t measure, MTM mode = kThisMeasure,
                      const EHRECT* margins = nullptr, bool redraw = true, bool force_redraw = false,
                      IU_TRACK_TYPE track = kAnyTrack);

int16_t FindLeftmostIMT();  // 0 when there is none
int16_t FindLeftmostMeasure();

// ---- zoom

inline constexpr int16_t kLeastViewPercent = 10, kLeastStudioPercent = 85, kMostViewPercent = 1000;

// The next of the usual steps; the same percentage beyond the last.
int16_t GetNextHigherViewPercent(int16_t percent);
int16_t GetNextLowerViewPercent(int16_t percent);

// False for a page or an area that is too small.
bool CalcFitInPageViewPercent(int16_t page, const EHRECT& area, int16_t& percent, bool width_only);
void DoFitPageInWindow(bool width_only);

// All windows of the document; `anew`: not only from their display lists.
void DoRedrawMusic(bool anew);
