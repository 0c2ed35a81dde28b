#pragma once

#include <cstdint>

#include "app/dialogs/handle.h"

// Asks for one of the document's staff styles; the chosen one is proposed again the next time, unless another
// is given. 0 after Cancel, and without a dialog when there are none. `for_selection`: it is to be laid over
// the selected measures.
int16_t SelectStaffStyleDialog(WindowRef parent, int16_t style, bool for_selection);
