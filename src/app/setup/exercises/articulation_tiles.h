#pragma once

#include <functional>

#include "app/dialogs/handle.h"

// Shows the patterns of articulation that an exercise can be played with, one beat each. Tuplets have others
// (KCExercise::kFirstTupletPattern and on).
void ShowArticulationTiles(EDLG dialog, int16_t item, bool tuplet, int chosen,
                           std::function<void(int)> on_choice);
