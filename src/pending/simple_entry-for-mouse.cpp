#include "app/tools/simple_entry/commands.h"
#include "app/tools/simple_entry/mouse.h"

// Simple entry takes no clicks and no commands yet, and the mouse has no ghost.
bool sE_mouseClickTask(const TM_MOUSECLICK_DATA&) { return false; }
bool sE_RMouseUpTask(const TM_MOUSECLICK_DATA&) { return false; }
bool SimpleSelectItemTask(const HitList_Item&) { return false; }
void UpdateMouseGhost() {}
bool AskForSimpleTuplet(TUPLETDEF&) { return false; }

uint32_t SE_GetKeyDownCommand(const TM_KEYDOWN_DATA&) { return 0; }
bool ProcessSimpleCommand(uint32_t, bool) { return false; }
void EnableSimpleCommandItems(platform::Menu&) {}
void ChangeCaretLayer(int16_t) {}
