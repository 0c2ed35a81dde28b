#include "engine/playback/asks.h"

// No instruments are hosted yet.
bool GetUseVirtualInstruments() { return false; }

// There is no movie window yet.
std::optional<RTU> GetSyncedMovieEnd() { return {}; }
