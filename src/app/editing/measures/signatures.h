#pragma once

#include <cstdint>

#include "app/editing/measures/key_change.h"

struct TIMESIG;
struct TMXREGION;

// Other keys and metres for a run of measures. Inside the caller's Edit; they neither space nor lay out. What
// is changed in the measures themselves reaches every staff of the score, whichever part is current.

struct KeySetting {
    KeyChangeMode mode = kFollowKey;
    bool shift_following =
        false;          // later keys keep their distance from the first one, in the circle of fifths
    bool wrap = true;   // and get no more than seven accidentals
    int16_t staff = 0;  // one that has keys of its own; 0: the measures
};
void SetKeySignature(uint16_t key, int16_t first, int16_t last, const KeySetting& how = {});
// Before the next change of key, or the last one of the score.
int16_t LastMeasureInKey(int16_t staff, int16_t measure);

// The metre that counts time, and the one that is shown. Takes over the lists of both, and leaves them 4/4.
// A region of one staff that has metres of its own changes that staff alone. False when the rebarring was
// cancelled or has failed: the caller lets its Edit go.
[[nodiscard]] bool SetTimeSignature(TIMESIG& real, TIMESIG& shown, const TMXREGION& region);
// Lets it end before the next change of metre, or with the score.
void SetRegionToNextTimeSig(TMXREGION& region);
// What a staff shows; staff 0 stands for the measure. The lists stay the record's.
TIMESIG GetShownTimeSig(int16_t staff, int16_t measure);

// Stored settings. The flags are those of RebarStop (rebar.h); at first it stops at the region's end.
inline bool RebarWhenTimeSigChanged = true, RebeamOnRebar = true;
inline uint16_t RebarStopFlags = 4;
