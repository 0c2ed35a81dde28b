#pragma once

#include <cstdint>

#include "app/dialogs/handle.h"

// Names, signs, stems and notation of the staves of a list, one at a time, from the staff in this slot on (0:
// the first). Each staff is stored as an undoable step when another one is chosen, so that `changed` can be
// true also after Cancel.
bool StaffAttributesDialog(WindowRef parent, uint16_t list, int16_t slot, bool& changed);
