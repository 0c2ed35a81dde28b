#pragma once

#include <memory>

#include "app/devices/sound/read_ahead.h"
#include "platform/files/files.h"

// The sound of an audio file, at the output's rate. Null when it is none.
std::unique_ptr<ReadAhead> ReadAudioFile(const FSSpec& path);
