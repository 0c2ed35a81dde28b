#pragma once

#include "engine/records/tools.h"

// What this edition withholds.

// Whether a person can open the tool.
bool IsToolSupported(TMXTOOLID id);
// Whether the selection tool picks single items, and not only regions.
bool CanPickItems();

// Lifts both limits while it lives, and opens the studio view. Only tests make one: before the program
// starts, where palettes and menus are to offer all tools.
class StWholeEdition {
public:
    StWholeEdition();
    ~StWholeEdition();
    StWholeEdition(const StWholeEdition&) = delete;
    StWholeEdition& operator=(const StWholeEdition&) = delete;
};
