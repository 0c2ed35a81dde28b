#pragma once

#include <cstdint>

// What this room asks of those above it.

// ---- app/plugins

// Gives the internal plug-in for expressive playback one of its commands, if it is there.
void InvokeExpressivePlayback(int32_t command);
