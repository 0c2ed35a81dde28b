#pragma once

#include "app/dialogs/handle.h"

struct PLAYDUMP;

// Edits the bytes of a MIDI message that an expression sends, and where its value stands in them.
bool PlaybackDataDumpDialog(WindowRef parent, PLAYDUMP& data);
