#pragma once

#include <cstdint>

// What this room asks of those above it.

// ---- app/plugins

// The internal plug-in for expressive playback. It gets a command only if it is there.
bool IsExpressivePlaybackLoaded();
void InvokeExpressivePlayback(int32_t command);
