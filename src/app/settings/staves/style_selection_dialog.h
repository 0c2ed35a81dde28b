#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "app/dialogs/handle.h"

// Asks for one of the document's staff styles; the chosen one is proposed again the next time, unless another
// is given. 0 after Cancel, and without a dialog when there are none. `for_selection`: it is to be laid over
// the selected measures.
int16_t SelectStaffStyleDialog(WindowRef parent, int16_t style, bool for_selection);

std::string NameOfStyle(int16_t style);  // UTF-8
struct NamedStyle {
    int16_t number;
    std::string name;
};
// Those of the document by name, capital or not.
std::vector<NamedStyle> StylesByName();
