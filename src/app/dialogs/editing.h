#pragma once

#include "app/dialogs/handle.h"

// The commands of an Edit menu, for the field that has the keys; nothing happens anywhere else.
void DialogSelectAll(EDLG dialog);
void DialogCut(EDLG dialog);
void DialogCopy(EDLG dialog);
void DialogPaste(EDLG dialog);
