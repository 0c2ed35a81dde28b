#include "app/shell/view/asks.h"

// Nothing plays yet, so no place can be picked for it.
int16_t GetPlayCursor() { return 0; }
void TurnOffPlayCursor() {}
bool ClickPlay(EHPOINT) { return false; }
