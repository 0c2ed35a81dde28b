#include "app/shell/playback_asks.h"

// Playback isn't built yet: nothing ever plays.
bool GetPlaybackIsActive() { return false; }
void StopPlayback() {}
