#pragma once

#include <cstdint>

#include "app/dialogs/handle.h"

// Which item of a dialog has the keys, or gets them with the window. Tab goes through the items in the order
// of the dialog's file.

inline constexpr int16_t kNextItem = -32767;
inline constexpr int16_t kPreviousItem = -32768;

// Gives an item the keys; 0 takes them away. False when it can't have them, or the dialog wants them to stay.
bool SetDlgFocus(EDLG dialog, int16_t item);
bool FocusNextItem(EDLG dialog);
bool FocusPrevItem(EDLG dialog);
void KillFocus(EDLG dialog);  // the dialog isn't asked

// The item that has the keys in the active window; null when none there has them.
ControlRef GetFocus();
void SetFocus(ControlRef control);

int16_t GetFocusItem(EDLG dialog);  // 0: none
inline int16_t GetDlgFocusID(EDLG dialog) { return GetFocusItem(dialog); }
bool IsDlgItemFocused(EDLG dialog, int16_t item);

// The next and the previous item that can have the keys, around the ends; from 0 the first and the last.
// 0: none.
int16_t FindFocusableItemNext(EDLG dialog, int16_t from);
int16_t FindFocusableItemPrev(EDLG dialog, int16_t from);
