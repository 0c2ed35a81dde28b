#include "app/midi/asks.h"

// There is no host for plug-ins yet.
void InvokeExpressivePlayback(int32_t) {}
bool IsExpressivePlaybackLoaded() { return false; }
