#pragma once

#include "app/dialogs/handle.h"
#include "engine/records/tools.h"

struct DialogPaletteOptions {
    // Each click comes as WM_COMMAND with the tool in the place of the item. Else the item is told when
    // another tool is chosen.
    bool sends_tools = false;
    bool double_click_is_ok = false;  // on the chosen tool
};

// Shows the buttons of a palette in a "drawn" item, as many in a row as it is wide. What is chosen there is
// the dialog's own matter: the program's current tool stays.
void InitDlgToolPalette(EDLG dialog, int16_t item, int16_t palette, TMXTOOLID chosen,
                        DialogPaletteOptions options = {});
TMXTOOLID GetDlgPaletteTool(EDLG dialog, int16_t item);
