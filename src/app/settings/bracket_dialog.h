#pragma once

#include <span>

#include "engine/records/rectangles.h"
#include "engine/score/staves/staff_groups.h"

namespace platform {
class Window;
}

// Edits a list of brackets in its place, also when it is cancelled. The first one without a kind ends the
// list.
bool BracketDialog(platform::Window* over, std::span<BRACKSPEC> brackets);

// A picture of one, in dots, at the current scaling.
void DrawBracketInBox(const EHRECT& box, BracketType kind);
