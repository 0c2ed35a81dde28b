#pragma once

#include "app/dialogs/dialog.h"

// What a message means where the dialog's own procedure answered 0: Return presses the default button, Tab
// moves on. Escape, Ctrl+. and the window's close button stand for Cancel, or for the dialog's only button.
intptr_t DefDlgProc(EDLG dialog, unsigned message, intptr_t wParam, intptr_t lParam);

// The procedure of dialogs without one: a button ends the dialog with its number.
intptr_t GenericCallBack(EDLG dialog, unsigned message, intptr_t wParam, intptr_t lParam, void* data);

void ProcessTabKey(EDLG dialog, bool backwards);
