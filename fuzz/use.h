#pragma once

#include <string_view>

#include "engine/records/region.h"
#include "fuzz/reader.h"

// What becomes of a score that was accepted. `choice` picks a part of it.
namespace fuzz {

inline constexpr std::string_view kSmallScore = "3/4 | |\ntreble: 2.c5 | 2.d5\nbass: 2.c3";

TMXREGION whole_music();

// Draws, spaces or plays the current document, by the engine alone.
void look_at_score(unsigned choice);

// Opens a file in the program, edits, saves and closes it.
void work_on(const platform::FilePath& path, unsigned choice);

}  // namespace fuzz
