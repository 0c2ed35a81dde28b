#include "engine/text/asks.h"

// Playback isn't built yet: nothing knows how long a piece takes.
std::string FormatPerformanceTime(uint32_t) { return {}; }

// PostScript isn't written yet.
bool BeginTextObject(const FORMATTED_TEXT_BLOCK&, OVPU, OVPU) { return false; }
void EndTextObject() {}
