#pragma once

#include <cstdint>

#include "app/dialogs/handle.h"

// Adds the items of another dialog's file, numbered on from the last one: where the file says `pages`, else
// below the others. False when there is no such file.
bool TmxMac_AppendDialogItemList(EDLG dialog, int16_t id);

// The same for a copy of one item, as it is now; answers its number. 0 for an item that the program paints or
// fills with entries, and for a group.
int16_t DuplicateControl(ControlRef model, EDLG dialog);

// Takes the last items away, so many by their numbers, and with them what came beside them without a number.
void TmxMac_ShortenDITL(EDLG dialog, int16_t count);
