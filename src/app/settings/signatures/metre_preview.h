#pragma once

#include <cstdint>

#include "app/dialogs/handle.h"

// For CreateDlgDisplayWnd, with a TIMESIG as the data: a staff with that metre and a note for each beat.
intptr_t TIFrameProc(ControlRef control, unsigned message, intptr_t wParam, intptr_t lParam, void* metre);
