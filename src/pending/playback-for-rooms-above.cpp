#include "engine/playback/asks.h"

// There is no movie window yet.
std::optional<RTU> GetSyncedMovieEnd() { return {}; }
