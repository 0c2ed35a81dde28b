#pragma once

#include <cstdint>

#include "engine/engraving/signs/signs.h"
#include "engine/records/units.h"
#include "engine/score/staves/staff_groups.h"

class EGraphicsPath;

// Brackets and braces stand left of x, between two heights in either order; only hooks and wings reach
// beyond. Both answer the width.
OVPU DoDrawBracket(BracketType kind, OVPU top, OVPU bottom, OVPU x, SignMode mode);
// All of a stored list.
OVPU DrawBracketGroup(uint16_t list, OVPU top, OVPU bottom, OVPU x, SignMode mode);

// Inserts an object that draws the same.
void AddBracketToPath(EGraphicsPath& path, int32_t index, BracketType kind, OVPU top, OVPU bottom, OVPU x);

// At both ends of a thick line, from its outer edge over its inner one towards the music.
void DrawWings(OFIX outer, OFIX inner, OFIX top, OFIX bottom);
