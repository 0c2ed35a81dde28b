#pragma once

#include "app/tools/lyrics/current_lyric.h"

// Asks for the baselines of lyrics, beginning with this one where the current page shows that staff and
// measure. One step; answers whether anything was stored, which going to another staff, system or lyric does
// at once.
bool LyricBaselineDialog(LyricName lyric, int16_t staff, int16_t measure);
