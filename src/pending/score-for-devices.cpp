#include "engine/score/asks.h"

// MIDI notes have no names yet.
std::string GetMidiNoteName(int16_t key) { return std::to_string(key); }
