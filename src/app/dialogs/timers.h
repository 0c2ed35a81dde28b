#pragma once

#include <cstdint>

#include "app/dialogs/handle.h"

// A window has one timer at most, which fires at once and then again and again until it is killed or the
// window goes. A dialog gets WM_TIMER with the id, for a document window the current tool is told.

// Answers the id; 0 when the window has a timer already.
int16_t SetTimer(WindowRef window, int16_t id, uint32_t milliseconds);
// Whatever its id; false when there was none.
bool KillTimer(WindowRef window, int16_t id = 0);

inline int16_t SetTimer(EDLG dialog, int16_t id, uint32_t milliseconds) {
    return SetTimer(dialog.window(), id, milliseconds);
}
inline bool KillTimer(EDLG dialog, int16_t id = 0) { return KillTimer(dialog.window(), id); }
