#include "engine/layout/asks.h"

// Windows don't show music yet.
void NewUpdateMusicView(uint16_t) {}
