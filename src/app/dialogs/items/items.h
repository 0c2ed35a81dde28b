#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "app/dialogs/handle.h"
#include "engine/records/points.h"
#include "engine/records/rectangles.h"

// The items of a dialog by their numbers. Where there is no such item, or one of another kind, writing does
// nothing and reading answers 0, false or an empty text.

// The item itself; null when there is none.
ControlRef GetDlgItem(EDLG dialog, int16_t item);
// The same for an item of one kind: item_as<platform::ListControl>(dialog, 3).
template <class Kind>
Kind* item_as(EDLG dialog, int16_t item) {
    return dynamic_cast<Kind*>(GetDlgItem(dialog, item));
}
// The highest number of an item; -1 when the dialog is gone.
int16_t GetNumDlgItems(EDLG dialog);
// Back from a control: its number, its dialog, the dialog's window.
int16_t GetCntlID(ControlRef control);
EDLG GetCntlParent(ControlRef control);
WindowRef GetCntlParentEWND(ControlRef control);

// Its place within the dialog.
ControlRef GetControlRect(EDLG dialog, int16_t item, EHRECT& rect);
// The item that is shown at this place of the dialog; 0: none.
int16_t FindDlgItem(EDLG dialog, EHPOINT place, bool enabled_only);
// It looks pressed for a moment.
void FlashButton(EDLG dialog, int16_t item);

// ---- texts, UTF-8. Setting the text of the field that has the keys selects it.

std::string GetDlgItemText(EDLG dialog, int16_t item);
// Into a buffer of `size` bytes, cut between two characters and ended by a NUL; answers the length. Without a
// buffer, the length of the whole.
int16_t GetDlgItemText(EDLG dialog, int16_t item, char* text, int16_t size);
int16_t GetDlgItemTextLength(EDLG dialog, int16_t item);
void SetDlgItemText(EDLG dialog, int16_t item, std::string_view text);
// The text with this number, text_id(LIST, INDEX); 0 empties the item.
void SetDlgItemText(EDLG dialog, int16_t item, int32_t text_id);

void SetDlgItemBlank(EDLG dialog, int16_t item);
bool IsDlgItemBlank(EDLG dialog, int16_t item);

// ---- numbers as a person writes them: read from the start of the text, 0 where there are no digits

int16_t GetDlgItemSignedShort(EDLG dialog, int16_t item);     // the nearest of -32768 to 32767
uint16_t GetDlgItemUnsignedShort(EDLG dialog, int16_t item);  // the nearest of 0 to 32767
int32_t GetDlgItemSignedLong(EDLG dialog, int16_t item);
uint32_t GetDlgItemUnsignedLong(EDLG dialog, int16_t item);
double GetDlgItemFloat(EDLG dialog, int16_t item);
void SetDlgItemSignedShort(EDLG dialog, int16_t item, int16_t number);
void SetDlgItemUnsignedShort(EDLG dialog, int16_t item, uint16_t number);
void SetDlgItemSignedLong(EDLG dialog, int16_t item, int32_t number);
void SetDlgItemUnsignedLong(EDLG dialog, int16_t item, uint32_t number);
void SetDlgItemFloat(EDLG dialog, int16_t item, double number, int16_t decimals);

// ---- values: of boxes, buttons, scroll bars, little arrows

int16_t GetDlgControlValue(EDLG dialog, int16_t item);
void SetDlgControlValue(EDLG dialog, int16_t item, int16_t value);

// 0 off, 1 on, 2 neither; below 0 counts as on.
void CheckDlgButton(EDLG dialog, int16_t item, int16_t state);
void SetDlgButton(EDLG dialog, int16_t item);    // on
void ResetDlgButton(EDLG dialog, int16_t item);  // off
// Turns one on and the other off; answers the one that is on.
int16_t ChangeButton(EDLG dialog, int16_t on, int16_t off);
int16_t IsDlgButtonChecked(EDLG dialog, int16_t item);
bool IsCheckboxChecked(EDLG dialog, int16_t item);
bool IsRadioButtonChecked(EDLG dialog, int16_t item);
// To the next state, behind the last one to the first; answers whether it isn't off now.
bool ToggleButton(EDLG dialog, int16_t item);
void SetCheckBoxIs3State(EDLG dialog, int16_t item, bool three_states);
// Turns one radio button of a run on and the others off.
void CheckRadioButton(EDLG dialog, int16_t first, int16_t last, int16_t on);
// The one of a run that is on, 0 when none is. Without a last one: of the group that the first belongs to.
int16_t WhichRadioIsChecked(EDLG dialog, int16_t first, int16_t last);

void SetSpinControlMin(EDLG dialog, int16_t item, int16_t least);
void SetSpinControlMax(EDLG dialog, int16_t item, int16_t most);
void SetSpinControlRange(EDLG dialog, int16_t item, int16_t least, int16_t most);
void SetSpinControlValue(EDLG dialog, int16_t item, int16_t value);

// Scroll bars send WM_HSCROLL or WM_VSCROLL, and move only when they are told to.
int16_t GetScrollPos(ControlRef bar);
void SetScrollPos(ControlRef bar, int16_t position);
void GetScrollRange(ControlRef bar, int& least, int& most);
void SetScrollRange(ControlRef bar, int16_t least, int16_t most);

// ---- enabled, shown. An item that is disabled or hidden hands the keys on to the next.

void EnableDlgItem(EDLG dialog, int16_t item, bool enable);
void EnableDlgControl(EDLG dialog, int16_t item);
void DisableDlgControl(EDLG dialog, int16_t item);
bool IsDlgItemEnabled(EDLG dialog, int16_t item);
void ShowHideDlgControl(EDLG dialog, int16_t item, bool show);
void ShowDlgControl(EDLG dialog, int16_t item);
void HideDlgControl(EDLG dialog, int16_t item);
bool IsDlgItemVisible(EDLG dialog, int16_t item);
bool IsEControlEnabled(ControlRef control);
bool IsEControlVisible(ControlRef control);

bool IsDlgItemEditText(EDLG dialog, int16_t item);
// Gives the field the keys and selects these characters; 0 to 32767 is all.
void SelectDlgText(EDLG dialog, int16_t item, int16_t start, int16_t end);
