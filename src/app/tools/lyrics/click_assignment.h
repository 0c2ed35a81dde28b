#pragma once

#include "app/dialogs/handle.h"
#include "app/shell/tool_messages.h"

// A lyric that is written already goes onto the notes, a syllable for each click. A palette shows its
// syllables from LySyll on; closing that ends the mode.

// False when the current lyric has no text.
bool InitClickAssign();
// The mode stays as it is.
void HideClickAssign();
// Null while it isn't shown.
EDLG GetClickAssignDialog();

// With Option, all notes from there on get one.
void LyClick_MouseClickTask(const TM_MOUSECLICK_DATA& click);
