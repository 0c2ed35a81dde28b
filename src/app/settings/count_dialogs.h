#pragma once

#include <cstdint>

// Each asks for a number, and answers 0 after Cancel.

int16_t AddMeasureDialog();  // behind the last one
int16_t HowManyMeasDlg();    // before the selection
int16_t HowManyTimesDlg();
