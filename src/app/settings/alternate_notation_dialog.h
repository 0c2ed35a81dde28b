#pragma once

#include "app/dialogs/handle.h"

struct ALTNOTSTUFF;

// What a staff or a staff style shows in the place of a layer's notes. False, and nothing changes, after
// Cancel.
bool AlternateNotationDialog(ALTNOTSTUFF& notation, WindowRef parent);
