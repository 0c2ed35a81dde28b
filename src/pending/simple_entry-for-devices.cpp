#include "app/tools/simple_entry/asks.h"

// Nothing can sound yet.
void AuditionEntry(const TENTRY&, int16_t, int16_t, int16_t) {}
