#pragma once

#include <cstdint>
#include <vector>

#include "engine/records/units.h"
#include "engine/transcription/chopping.h"

// The grid of the measure that is being transcribed. The caller gives the beats; ScrbList::fq_quantize
// divides them. Both lists end with a closing record at the measure's end, which is no beat of its own.

struct FQ_BEATS {
    ODU start, duration;
    int16_t divisions = 0;  // so many equal parts,
    int16_t normal = 0;     // in the time of so many
    ODU unit{};             // of this written value

    ODU end() const { return start + duration; }
    bool is_tuplet() const { return divisions != normal; }
};

struct FQ_CHOP {
    ODU boundary;  // times from here on belong to the point
    ODU point;
    int16_t index = 0;  // in its beat
};

inline std::vector<FQ_BEATS> FQ_Beats;
inline std::vector<FQ_CHOP> FQ_Chop;
inline int16_t FQ_Beat_Meas = 0;  // whose beats they are

// The beats of a metre, not yet divided.
void SetMeasureBeats(int16_t measure, const TIMESIG& metre);
// Whether there are divided beats, and the settings ask for them.
bool FloatingGridInUse();

// These need a grid in use. The beat that holds a time, the point that it belongs to, and the last point that
// isn't behind it.
const FQ_BEATS& find_fqb(ODU time);
const FQ_CHOP& find_fqc(ODU time);
const FQ_CHOP& grid_point_at(ODU time);

// The fewest parts above one into which such a beat falls by halving: 2, and 3 for a dotted one. 0: none.
int32_t beat_cldiv(ODU duration);

// ChopCheck for that measure: no piece leads into a tuplet or out of one, and inside it written values count.
ODU ChopCheckOnGrid(ODU start, ODU end, const TIMESIG& metre, bool dots, TranscribeEventType event);
