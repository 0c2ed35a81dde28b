#pragma once

#include <cstdint>

#include "engine/records/units.h"

// How near the top line of the next staff may come to that of one with words, negative downwards.

OVPU ClosestBelowLyric(int16_t staff, int16_t lyric_tag, int16_t number);
// Below all words that the staff has; 0 without any.
OVPU ClosestBelowWords(int16_t staff);

// After a staff got another verse: what stands below it moves down if the words need that, and the pages are
// laid out anew.
void MakeRoomForWords(int16_t staff);
