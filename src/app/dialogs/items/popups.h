#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "app/dialogs/handle.h"

// Popup items. Entries count from 1, lines too; 0 is none. Where there is no such popup or entry, writing
// does nothing and reading answers 0, false or an empty text. A person's choice comes as WM_COMMAND.

// Names an item that gets the text of each entry that is chosen.
void InitTamsorPopup(EDLG dialog, int16_t item, int16_t text_item);

int32_t GetTamsorPopupItemCount(EDLG dialog, int16_t item);
// Answers the new entry.
int32_t TamsorPopupAppendString(EDLG dialog, int16_t item, std::string_view text);
void AppendSeparator(EDLG dialog, int16_t item);
void TamsorPopupDeleteItem(EDLG dialog, int16_t item, int32_t entry);
void TamsorPopupClear(EDLG dialog, int16_t item, int32_t from = 1);

// The chosen entry: its number, its text, the number that its text begins with.
int32_t GetTamsorPopupIndex(EDLG dialog, int16_t item);
std::string GetTamsorPopupString(EDLG dialog, int16_t item);
int32_t GetTamsorPopupValue(EDLG dialog, int16_t item);
// False, and nothing changes, when there is no such entry. `copy_text`: into the popup's text item.
bool SetTamsorPopupByIndex(EDLG dialog, int16_t item, int32_t entry, bool copy_text = true);
bool SetTamsorPopupByValue(EDLG dialog, int16_t item, int32_t number, bool copy_text = true);

std::string GetTamsorPopupItemString(EDLG dialog, int16_t item, int32_t entry);
int32_t GetTamsorPopupItemValue(EDLG dialog, int16_t item, int32_t entry);
void SetTamsorPopupItemString(EDLG dialog, int16_t item, int32_t entry, std::string_view text);
bool IsTamsorPopupItemEnabled(EDLG dialog, int16_t item, int32_t entry);
void EnableTamsorPopupIndex(EDLG dialog, int16_t item, int32_t entry, bool enable);

enum PopupEntryStyle : int32_t { kPlainEntry = 0, kBoldEntry = 1, kItalicEntry = 2, kUnderlinedEntry = 4 };
int32_t GetTamsorPopupItemStyle(EDLG dialog, int16_t item, int32_t entry);
void SetTamsorPopupItemStyle(EDLG dialog, int16_t item, int32_t entry, int32_t style);

// Check marks, for popups in which several entries hold at once.
void SetTamsorPopupMultItem(EDLG dialog, int16_t item, int32_t entry, bool marked);
bool GetTamsorPopupItemSel(EDLG dialog, int16_t item, int32_t entry);
int32_t GetTamsorPopupNumSel(EDLG dialog, int16_t item);
int32_t GetTamsorPopupNextMultSel(EDLG dialog, int16_t item, int32_t after);
