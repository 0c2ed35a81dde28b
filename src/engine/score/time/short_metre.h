#pragma once

#include "engine/score/time/time_signature.h"

// So many of the metre's beats, or of shorter ones, as fill a length.
TIMESIG ShortMetre(const TIMESIG& metre, ODU length);
