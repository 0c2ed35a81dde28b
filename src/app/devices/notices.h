#pragma once

#include "engine/containers/notice.h"

namespace notices {

// Where the music goes, or what its sounds are called, has changed.
inline Notice<> midi_outputs_changed;
// A port has come or gone.
inline Notice<> midi_ports_changed;

}  // namespace notices
