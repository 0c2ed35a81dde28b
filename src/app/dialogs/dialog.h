#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "app/dialogs/handle.h"
#include "app/dialogs/messages.h"

namespace platform {
class ResourceBlock;
}

// Gets every message of its dialog. 0: not handled, so the layer does what is usual.
using DialogProcedure = intptr_t (*)(EDLG dialog, unsigned message, intptr_t wParam, intptr_t lParam,
                                     void* data);

// Shows the dialog of this id (resources/dialogs) and lets nothing else be touched until it ends; answers
// what it ended with. 0: cancelled, cut short by the program's end, or missing (then a person is told).
// Without a procedure any button ends it, with its number.
// `resources`: those of the plug-in whose dialog it is.
int TamsorModalDialogInt(int id, DialogProcedure procedure = nullptr, WindowRef parent = nullptr,
                         void* data = nullptr, const platform::ResourceBlock* resources = nullptr);
// The same; true when it ended with anything but 0.
bool TamsorModalDialog(int id, DialogProcedure procedure = nullptr, WindowRef parent = nullptr,
                       void* data = nullptr);

// Opens a dialog beside the others; the null handle when it ended at once or is missing. With the number of a
// palette (platform::kFirstPalette and on) it becomes that palette of the main window, hidden until its
// window is shown. Palettes stay hidden when they are closed; other dialogs get the press of their Cancel.
EDLG TamsorModelessDialog(WindowRef parent, int16_t id, DialogProcedure procedure = nullptr,
                          void* data = nullptr, int16_t palette = 0,
                          const platform::ResourceBlock* resources = nullptr);

// A hidden window with the items of a dialog for an owner who drives them himself, through the window's form;
// null when there is no such dialog.
std::unique_ptr<platform::Window> GetDoduviDialog(int16_t id, int16_t window_kind);

// Ends a dialog. It lives on until the outermost call of its procedure has returned.
void TamsorEndDialogInt(EDLG dialog, int result);
void TamsorEndDialog(EDLG dialog, bool result);
void EndTamsorModelessDialog(EDLG dialog);

// Sends a message to the dialog's procedure; what that doesn't handle gets the usual answer. There is no
// queue: posting is sending.
intptr_t SendDlgMessage(EDLG dialog, unsigned message, intptr_t wParam, intptr_t lParam);
intptr_t SendWndMessage(WindowRef window, unsigned message, intptr_t wParam, intptr_t lParam);
inline intptr_t PostDlgMessage(EDLG dialog, unsigned message, intptr_t wParam, intptr_t lParam) {
    return SendDlgMessage(dialog, message, wParam, lParam);
}
inline intptr_t PostWndMessage(WindowRef window, unsigned message, intptr_t wParam, intptr_t lParam) {
    return SendWndMessage(window, message, wParam, lParam);
}

// The data given when the dialog was opened.
void* GetDialogData(EDLG dialog);
inline WindowRef GetDialogWindow(EDLG dialog) { return dialog.window(); }

void SetWindowText(EDLG dialog, const std::string& title);
// Shows the dialog as it is now, in the middle of long work. What a person does meanwhile is dropped.
void DrawDialog(EDLG dialog);

bool IsTamsorDialog(WindowRef window);
// A dialog that is no palette; a modal one counts only when `modal` is set.
bool IsTamsorModelessDialog(WindowRef window, bool modal);
bool IsTamsorMovableModalDialog(WindowRef window);

// 2 when that is a push button, else 0.
int16_t GetCancelButton(EDLG dialog);
