#pragma once

// Options that take more than a line of option_table.h: spacing, the pages of linked parts, guide lines and
// what PLAYDEFS holds.
void SaveSpecialOptions();  // before the table: the grid counts the guide lines
void LoadSpecialOptions();
void ResetSpecialOptions();
