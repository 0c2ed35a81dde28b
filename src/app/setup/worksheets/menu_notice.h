#pragma once

// Offers the menu of worksheets, until a person has it or wants to hear no more of it.
void DoShowWorksheetsMenuDlg();
