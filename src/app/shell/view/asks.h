#pragma once

#include <vector>

#include "engine/records/points.h"
#include "engine/records/rectangles.h"

// What the view of the music needs from rooms above, which define these functions.

// ---- app/editing

// Where the selection shows on the current page, as that is drawn.
std::vector<ERECT> SelectedMusicOnPage();

// ---- the playback controls

// While a person picks where playback starts or ends, the mouse has this shape; else 0.
int16_t GetPlayCursor();
void TurnOffPlayCursor();
// Plays from the music at a place in the current view; false where there is none.
bool ClickPlay(EHPOINT place);
