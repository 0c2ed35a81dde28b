#include "engine/files/asks.h"

// The layout isn't built yet: nothing waits to be spaced.
void FlushStaleParts() {}
