#pragma once

#include <set>
#include <utility>

#include "engine/score/entries/layer_walk.h"

using SungLyrics = std::set<std::pair<int16_t, int16_t>>;  // by the tag of their syllables and their number

// After the notes or syllables of some measures have changed, all others keep their hyphens and extensions,
// but for those that lead there, or could. Answers the entries of the staff whose lines may have changed.
// `lost`: the lyrics that had syllables there.
std::set<EntryPlace> StartsOfLinesAround(int16_t staff, int16_t first, int16_t last, const SungLyrics& lost);
