#pragma once

#include <string>

#include "engine/records/units.h"

// What a score says of itself, UTF-8.
struct ScoreTexts {
    std::string title, subtitle, composer, arranger, lyricist, copyright;
};

// Stores those that aren't empty, and puts each on the first page of the score's page format. Answers how far
// below the top margin they reach, negative; 0 when nothing stands there.
OVPU PlaceTitleTexts(const ScoreTexts& texts);
