#pragma once

#include <cstdint>

#include "app/dialogs/handle.h"

struct TIMESIG;
struct TMXREGION;

// Asks for a metre. It starts from the shown one, and OK makes both the chosen metre; without a shown one no
// sign for 4/4 or 2/2 is offered. The lists of both must be the caller's own. The region is only named.
// `title`: a text above the picture, or 0.
bool TimeSignatureDialog(WindowRef parent, int32_t title, TIMESIG& real, TIMESIG* shown,
                         const TMXREGION* region);
