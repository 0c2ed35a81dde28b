// What this edition withholds of sound.
#include "app/editing/care/asks.h"
#include "engine/playback/asks.h"

bool AllowMultipleAudioTracks() { return false; }
bool GetUseVirtualInstruments() { return false; }
