#include "app/tools/simple_entry/mouse.h"

// The mouse has no ghost yet.
void UpdateMouseGhost() {}
