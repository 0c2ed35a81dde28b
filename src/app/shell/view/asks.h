#pragma once

#include "engine/records/points.h"

// What the view of the music needs from the playback controls, which define these functions.

// While a person picks where playback starts or ends, the mouse has this shape; else 0.
int16_t GetPlayCursor();
void TurnOffPlayCursor();
// Plays from the music at a place in the current view; false where there is none.
bool ClickPlay(EHPOINT place);
