#include "engine/score/asks.h"

// Nobody is asked about staff styles yet.
bool MayStyleTakeWholeMeasures() { return true; }
