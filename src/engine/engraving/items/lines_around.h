#pragma once

#include <set>

#include "engine/score/entries/layer_walk.h"

// After the notes or syllables of some measures have changed, all others keep their hyphens and extensions,
// but for those that lead there, or could. Answers the entries of the staff whose lines may have changed.
std::set<EntryPlace> StartsOfLinesAround(int16_t staff, int16_t first, int16_t last);
