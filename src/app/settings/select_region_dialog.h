#pragma once

struct TMXREGION;

// Asks for measures, staves and, unless `whole_measures`, places in the first and the last measure. An empty
// region only says in which staff list. False, and the region stays, after Cancel.
bool SetSelectDialog(TMXREGION& region, bool whole_measures);
