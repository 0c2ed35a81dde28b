#include "app/tools/simple_entry/asks.h"

// There are no MIDI ports yet: no chords come in, and nothing can sound.
void SetSimpleEntryListens(bool) {}
void SetSmartMidiThruVirtChannel(int16_t, int16_t) {}
void AuditionEntry(const TENTRY&, int16_t, int16_t) {}
