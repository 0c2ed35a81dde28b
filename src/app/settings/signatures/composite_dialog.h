#pragma once

#include "app/dialogs/handle.h"

struct TIMESIG;

// Asks for a metre of up to five groups, each typed as "3+2.5" over "8". The metre's lists must be the
// caller's own. No command of this edition opens it.
bool CompositeTimeSigDialog(WindowRef parent, TIMESIG& metre);
