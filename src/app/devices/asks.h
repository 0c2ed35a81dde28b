#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "platform/files/files.h"

// What the MIDI system needs of the devices that join it.

// ---- hosted instruments, one for each group of channels

// Nothing: the group has none.
std::optional<std::string> NameOfHostedInstrument(int32_t group);
// Its MIDINameDocument; empty: it has none.
FSSpec PatchNamesOfHostedInstrument(int32_t group);

// ---- movies

// While a movie leads the music: its time on the MIDI clock. Any thread, under the MidiLock.
std::optional<int32_t> MidiTimeOfMovie(int32_t own_time);
