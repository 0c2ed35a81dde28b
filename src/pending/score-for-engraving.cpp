#include "engine/score/asks.h"

// Nothing draws hyphens or slurs yet.
void UpdateLyricHyphens(int16_t, int16_t) {}
void DeleteSmartShapesOfEntry(int32_t) {}
