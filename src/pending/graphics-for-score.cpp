#include "engine/score/layers.h"

// The layers of the document aren't read yet: the first one is current.
int16_t GetCurrentLayer() { return 0; }
