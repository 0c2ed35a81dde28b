#pragma once

#include <cstdint>

#include "engine/records/points.h"
#include "engine/records/units.h"

struct TMXREGION;

// Each is one undoable step, and has its result shown.

// Asks for a clef, and for how far it reaches. With `single_point` it holds from the region's start to the
// next change.
void EditSingleClef(const TMXREGION& region, bool single_point = false);
void ApplyClefMetaTool(const TMXREGION& region, int16_t clef);

// ---- Changes inside measures have handles: staff and measure in `cmper1` and `cmper2`, in `inci` the index
// in the measure's list.

// Of the current page; what was selected stays so.
void BuildClefSelections(bool hidden);
bool IsClefChangeSelected();

void EditSelectedClef();
void DeleteSelectedClefs();
// By dots, from where the records have them.
void MoveSelectedClefs(EHPOINT dots);
