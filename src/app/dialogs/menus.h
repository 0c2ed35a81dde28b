#pragma once

#include "app/dialogs/handle.h"

struct TMXDLGSTUFF;

namespace platform {
struct Event;
}

// Gives the dialog the menus that its file names. Before one opens, the dialog gets MC_ADJUSTMENUS with the
// address of the platform::Menu; what is chosen comes as WM_COMMAND, see is_menu_command.
void show_menus(TMXDLGSTUFF& dialog);

// Does the command that these keys stand for in the dialog's menus; false when it is none.
bool do_menu_keys(TMXDLGSTUFF& dialog, const platform::Event& key);
