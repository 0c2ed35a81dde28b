#pragma once

#include "engine/records/region.h"

struct TM_KEYDOWN_DATA;

// Shift with an arrow, Home, End, Page Up or Page Down grows or shrinks a selection: sideways by entries, or
// with Option by measures. False for other keys, and when nothing is selected.
bool ExtendMassSelect(TMXREGION& region, const TM_KEYDOWN_DATA& key, bool tap_tempo);
// The current region; the edge that moved is brought into sight.
bool ExtendMassSelectCurrent(const TM_KEYDOWN_DATA& key, bool tap_tempo);
