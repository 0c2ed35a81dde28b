#include "engine/score/asks.h"

// Playback, which knows the real time of each measure, isn't built yet.
std::string GetMeasureTimeText(int16_t, int16_t, bool) { return "?"; }
