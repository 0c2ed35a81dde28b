#include "app/devices/asks.h"
#include "engine/playback/midi/asks.h"

// There are no movies yet.
std::optional<int32_t> MidiTimeOfMovie(int32_t) { return {}; }
void StartMovieWithMusic(int32_t) {}
