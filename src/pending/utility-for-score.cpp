#include "engine/utility/asks.h"

// Measures have no metres yet; all count as 4/4.
ODU measure_beat_start(int16_t, int16_t beat) { return kQuarterNote * (beat < 4 ? beat : 4); }
