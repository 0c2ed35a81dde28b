#pragma once

#include <cstdint>
#include <span>

#include "app/dialogs/handle.h"

// Edits a list of numbers that ends at its first 0, four at a time. The title is that text, filled with the
// number. False, and the values stay, after Cancel.
bool ArrayDialog(WindowRef parent, std::span<int16_t> values, int32_t title, int16_t title_number);
