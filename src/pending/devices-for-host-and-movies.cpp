#include "app/devices/asks.h"
#include "engine/playback/midi/asks.h"

// No instruments are hosted yet.
std::optional<std::string> NameOfHostedInstrument(int32_t) { return {}; }
FSSpec PatchNamesOfHostedInstrument(int32_t) { return {}; }

// There are no movies yet.
std::optional<int32_t> MidiTimeOfMovie(int32_t) { return {}; }
void StartMovieWithMusic(int32_t) {}
