#pragma once

#include <cstdint>
#include <vector>

// The numbers of the score, 0, and of all linked parts. Visit them with StCurrentPart.
std::vector<int16_t> ScoreAndParts();
