#include "engine/libraries/packets/asks.h"

// Texts can't be brought into another encoding yet: they stay as they came.
void EncodeTextOfLibrary(const LIBFILE&, int16_t, uint16_t) {}
void EncodeStyleOfLibrary(const LIBFILE&, STAFFSTYLE&) {}

// The records of the first four releases aren't converted yet: they stay as they came.
bool ConvertPreR5LibPacket(uint32_t, OLD_LIBPACKET*) { return true; }
