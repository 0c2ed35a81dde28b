#include "engine/files/asks.h"
#include "engine/score/staff_slots.h"

// Texts with their commands can't be read yet: a header gets no title.
std::string GetFileInfoStringStripped(int16_t, int32_t) { return {}; }

// The layout isn't built yet: nothing waits to be spaced.
void FlushStaleParts() {}

// Staff lists aren't measured yet: imported music keeps the size of a new document.
OVPU GetStaffSystemBottom(uint16_t, int16_t, bool) { return OVPU(0); }
