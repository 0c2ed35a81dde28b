#include "engine/files/asks.h"

// Texts with their commands can't be read yet: a header gets no title.
std::string GetFileInfoStringStripped(int16_t, int32_t) { return {}; }

// The layout isn't built yet: nothing waits to be spaced.
void FlushStaleParts() {}
