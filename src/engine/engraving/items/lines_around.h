#pragma once

#include <map>
#include <set>
#include <vector>

#include "engine/score/entries/layer_walk.h"

// After the notes or syllables of some measures have changed, all others keep their hyphens and extensions,
// but for those that lead there, or could. Answers by staff the entries whose lines may have changed.
std::map<int16_t, std::set<EntryPlace>> StartsOfLinesAround(const std::vector<int16_t>& staves, int16_t first,
                                                            int16_t last);
