#pragma once

#include "engine/records/points.h"

// Selects the note or rest at a place in the view, and changes nothing. False when there is none.
bool SelectUnderMouse(EHPOINT point);
