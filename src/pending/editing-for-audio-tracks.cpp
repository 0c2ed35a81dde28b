#include "app/editing/care/asks.h"

// Audio clips aren't built yet. A score has one track for them at most.
bool AllowMultipleAudioTracks() { return false; }
