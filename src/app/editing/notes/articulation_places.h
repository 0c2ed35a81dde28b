#pragma once

#include "engine/records/units.h"

struct ArticAssign;
struct HENTRY;
struct TENTRY;
struct TMXREGION;

// The first place of a new articulation. `x` and `y`, where it was put, count as far as its definition
// doesn't place it by itself; the adjustments always do.
void MMInitArticPosition(const TENTRY& entry, ArticAssign& assignment, OVPU x, OVPU y, OVPU x_adjust = 0,
                         OVPU y_adjust = 0);
// The same for a stored entry, whose heads are as wide as the document draws them.
void PlaceArticulation(const HENTRY& entry, ArticAssign& assignment, OVPU x, OVPU y);

// Gives an entry one more, placed so. Answers its number there, or -1.
int16_t AttachArticulation(int32_t entry, int16_t definition, OVPU x = 0, OVPU y = 0);
// To all notes of a region but those that are only held on or have it. As the edits of mass_edit.h.
[[nodiscard]] bool AddArticulation(const TMXREGION& region, int16_t definition);
