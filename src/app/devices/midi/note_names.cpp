#include "engine/score/asks.h"
#include "engine/utility/texts/key_names.h"

std::string GetMidiNoteName(int16_t key) { return MidiNoteNumToMidiNoteStr(key, true); }
