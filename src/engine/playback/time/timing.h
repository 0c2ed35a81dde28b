#pragma once

#include <cstdint>

#include "engine/playback/midi/sync.h"
#include "engine/records/units.h"

// Score time and real time. A tempo is a ratio in 16.16: RTUtoODU is ODU a millisecond, ODUtoRTU milliseconds
// an ODU.

struct RtuTag {};
using RTU = Unit<RtuTag>;  // real time: milliseconds

inline constexpr int32_t kRatioOne = 1 << 16;

// `exact` gets it before it is rounded.
int32_t CalcRTUtoODU(int16_t beats_a_minute, ODU beat, double* exact = nullptr);
int32_t CalcODUtoRTU(int32_t rtu_to_odu);

inline double cvETtoRTdouble(double odu, int32_t odu_to_rtu) { return odu * odu_to_rtu / kRatioOne; }
inline double cvRTtoETdouble(double milliseconds, double rtu_to_odu) {
    return milliseconds * rtu_to_odu / kRatioOne;
}
inline RTU cvETtoRT(ODU time, int32_t odu_to_rtu) { return RTU(cvETtoRTdouble(time.value, odu_to_rtu)); }

// The end of all time stays what it is, and so does any time for a denominator of 0.
ODU ScaleTime(ODU time, int32_t numerator, int32_t denominator);

struct TempoRatios {
    int32_t RTUtoODU = kRatioOne, ODUtoRTU = kRatioOne;

    TempoRatios() = default;
    explicit TempoRatios(int32_t rtu_to_odu) : RTUtoODU(rtu_to_odu), ODUtoRTU(CalcODUtoRTU(rtu_to_odu)) {}
    static TempoRatios of_document();  // before its first tempo mark
    bool operator==(const TempoRatios&) const = default;
};

// How far the packets of a run have been taken, and when the next ones are due.
struct PLAYBACK_STUFF : TempoRatios {
    PlaySyncMode sync = kSyncNone;
    bool DoTempoChanges = false;
    bool marksClocks = false;  // their places are queued also where no MIDI clock is sent

    ODU LastODU;  // of the last packet taken
    double LastRTUDouble = 0;
    RTU RTUOffsetFromBaseTime;  // from the setting of the MIDI clock to the start of the music
    int64_t every_MCLK = 0;     // MIDI clocks so far

    // A ratio below 1 is no tempo, and changes nothing.
    void set_tempo(int32_t rtu_to_odu);

    RTU GetLastRTU() const { return RTU(LastRTUDouble); }
    // In milliseconds, if the tempo stays. What is past is due with the last packet.
    double real_time(ODU position) const;
    // The same as the MIDI queues count: in ODU while they follow a clock or taps.
    int32_t queue_time(ODU position) const;
    void advance(ODU position);

    ODU next_MCLK() const;
    void skip_clocks(ODU through);
};

// That of the run which is set up. Hold a MidiLock.
inline PLAYBACK_STUFF PlayTiming;
