#include "engine/libraries/packets/asks.h"

// The records of the first four releases aren't converted yet: they stay as they came.
bool ConvertPreR5LibPacket(uint32_t, OLD_LIBPACKET*) { return true; }
void ConvertOldLibTree(uint32_t, int16_t, uint16_t) {}
void ConvertOldLibrary(uint32_t, int16_t) {}
