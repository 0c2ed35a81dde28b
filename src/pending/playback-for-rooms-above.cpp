#include "engine/playback/asks.h"

// No instruments are hosted yet.
bool GetUseVirtualInstruments() { return false; }
