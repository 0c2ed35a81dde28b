#pragma once

#include <cstdint>
#include <optional>

// What the MIDI system needs of the devices that join it.

// ---- movies

// While a movie leads the music: its time on the MIDI clock. Any thread, under the MidiLock.
std::optional<int32_t> MidiTimeOfMovie(int32_t own_time);
