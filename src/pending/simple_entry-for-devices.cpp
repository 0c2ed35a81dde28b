#include "app/tools/simple_entry/asks.h"

// There are no MIDI ports yet: no chords come in.
void SetSimpleEntryListens(bool) {}
