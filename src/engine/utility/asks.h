#pragma once

#include <cstdint>

#include "engine/records/folder_kinds.h"
#include "engine/records/units.h"
#include "platform/files/files.h"

// What this room asks of those above it.

// Where a beat, counted from 0, begins within a measure. The score defines it.
ODU measure_beat_start(int16_t measure, int16_t beat);

// Tells why the program can't go on, a text of a list, writes recovery copies of the changed documents and
// ends the process with a status other than 0. The shell defines it.
[[noreturn]] void DeathAlert(int16_t list, int16_t index);

// The folder that the program or the user keeps for this use; false when there is none. With `verify`, it
// exists. The documents' commands define it.
bool GetInitialFolder(FolderSpec& folder, EFOLDER kind, bool verify);
