#pragma once

#include <vector>

#include "engine/score/marks/smart_shape.h"

// Hyphens and word extensions go with the entry that they lead to. Their syllables may lead elsewhere then,
// and whoever brings the lines up to date takes them from here: once, for one staff.
void NoteCutLyricLine(const SSENDPT& start);
std::vector<SSENDPT> TakeCutLyricLines(int16_t staff);
