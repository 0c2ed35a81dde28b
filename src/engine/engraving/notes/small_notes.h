#pragma once

#include "engine/records/units.h"

inline constexpr OVPU kSmallNoteHeight = 37;  // without further flags

// A small note with its stem up, as tuplets and texts show it among figures; its left end at x, the line of
// the text at y. Answers where the next thing can begin. Without `draw` it is only measured.
OFIX DrawSingleEntry(ODU duration, OFIX x, OFIX y, bool draw);
