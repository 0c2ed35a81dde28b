#pragma once

#include "app/shell/plugin_asks.h"
#include "platform/files/files.h"

// Gives a feature its plug-in, and ends the one it had. A bundle that can't be used is told of; then the
// feature stays without one, and each of its commands tells of it again. The program itself loads a single
// bundle from its own folder, and tests fill any slot.
void LoadInternalPlugin(INTERNAL_PLUGIN_ID id, const platform::FilePath& bundle);
// Ends them all.
void UnloadInternalPlugins();
