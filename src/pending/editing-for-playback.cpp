#include "app/editing/asks.h"

// Playback isn't built yet: a new staff has no instrument.
void InitPlaybackOfNewStaff(int16_t) {}
