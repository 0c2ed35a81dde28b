#pragma once

#include <string_view>

#include "engine/engraving/signs/signs.h"
#include "engine/records/alignment.h"
#include "engine/records/points.h"
#include "engine/records/rectangles.h"

struct ENCLSPEC;

// Around what a text covers, before the text: an opaque one hides what is there. Answers its own rectangle,
// or without a shape the given one.
ERECT DrawEnclosure(const ENCLSPEC& enclosure, const ERECT& text, SignMode mode);

// One line in the current font, its baseline and the edge that `align` names at a place. Answers its width.
OVPU DrawEnclosedText(std::string_view text, EPOINT at, HRZALIGN align, const ENCLSPEC& enclosure);
