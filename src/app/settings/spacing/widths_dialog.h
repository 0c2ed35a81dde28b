#pragma once

#include "app/dialogs/handle.h"

struct LAYOUT_OPTIONS;

// How wide durations are spaced: by a table or by a formula. False, and the options stay, after Cancel.
bool SpacingWidthsDialog(WindowRef parent, LAYOUT_OPTIONS& options);
