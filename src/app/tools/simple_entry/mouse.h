#pragma once

#include "engine/records/points.h"

class HitList_Item;
struct TM_MOUSECLICK_DATA;

// What the tool does with the mouse. Clicks come within a StSimpleAction.

bool sE_mouseClickTask(const TM_MOUSECLICK_DATA& click);
bool sE_RMouseUpTask(const TM_MOUSECLICK_DATA& click);
// Selects the note or rest at a place in the view, and changes nothing. False when there is none.
bool SelectUnderMouse(EHPOINT point);
// An entry that the selection tool hands over.
bool SimpleSelectItemTask(const HitList_Item& item);

// Shows the ghost of what a click would enter, and the cursor; or takes the ghost away. All that it goes by
// is in gSimpleEntryCursor: active, lastPoint, pauseCount, ghostSuppressed.
void UpdateMouseGhost();
