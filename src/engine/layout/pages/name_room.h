#pragma once

#include <cstdint>

#include "engine/records/units.h"

struct PAGEFORMAT;

// How far the names of these staves and their groups stand out left of a system, at its own scale.
OVPU ReachOfNames(uint16_t list, bool abbreviated);

// Indents the format's systems so far that the names of these staves and their groups stay clear of the
// paper's edge. A system keeps at least half of the page, however long they are.
void IndentSystemsForNames(PAGEFORMAT& format, uint16_t list);

// The same for the score's pages as they are: systems that begin too far left for a new name move in.
void MakeRoomForNames();
