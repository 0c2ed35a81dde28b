#pragma once

#include <cstdint>
#include <vector>

#include "app/dialogs/handle.h"

// Asks which kinds of definitions a library is to hold: their kinds, in the order in which they are written.
// False when cancelled, or when none was chosen. The last choice is proposed again.
bool MakeLibDialog(WindowRef parent, std::vector<int16_t>& kinds);
