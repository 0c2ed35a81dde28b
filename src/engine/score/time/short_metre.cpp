#include "engine/score/time/short_metre.h"

TIMESIG ShortMetre(const TIMESIG& metre, ODU length) {
    ODU beat = metre.GetBeatDuration(0);
    if (length % beat != 0)
        for (beat = kQuarterNote; length % beat != 0;) beat = beat / 2;
    return TIMESIG::of(length / beat, beat);
}
