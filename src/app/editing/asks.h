#pragma once

#include <cstdint>

// What editing needs of the rooms above.

// A staff was added: it and its layers get an instrument, and play.
void InitPlaybackOfNewStaff(int16_t staff);
