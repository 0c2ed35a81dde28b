#pragma once

#include <cstdint>
#include <vector>

struct SSPEC;

// Pages and systems of the current part go back to its page format. Nothing here lays out.

// As they are stored, from the top down.
std::vector<SSPEC> SystemsOfPage(int16_t page);

enum class PageSides { kAll, kLeft, kRight };  // left pages have even numbers
// With their systems. `forget_systems`: the pages no longer know with which one they begin.
void RedefinePages(PageSides sides, int16_t first, int16_t last, bool forget_systems);

// These systems show all staves again; `last` 0 stands for the end.
void UnOptimizeStaves(int16_t first, int16_t last);
// The page of this number becomes one without music.
void DoCreateBlankPage(int16_t page);
