#include "engine/playback/time/timing.h"

#include <algorithm>

#include "engine/score/performance/tempo.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr int64_t kMidiClockStep = 2796202;  // ODU in 16.16: 24 to the quarter note

}  // namespace

int32_t CalcRTUtoODU(int16_t beats_a_minute, ODU beat, double* exact) {
    const double ratio = double(beats_a_minute) * beat.value * kRatioOne / (uSECS * 60);
    if (exact) *exact = ratio;
    return rounded(ratio);
}

int32_t CalcODUtoRTU(int32_t rtu_to_odu) { return scaled(int64_t(kRatioOne), kRatioOne, rtu_to_odu); }

ODU ScaleTime(ODU time, int32_t numerator, int32_t denominator) {
    return time == ODU::max() || denominator == 0 ? time : scaled(time, numerator, denominator);
}

TempoRatios TempoRatios::of_document() {
    const auto ratio = [](const DefaultTempo& tempo) {
        return CalcRTUtoODU(tempo.beatsPerMinute, tempo.beat);
    };
    return TempoRatios(ratio(uDefTempo) >= 1 ? ratio(uDefTempo) : ratio({}));
}

void PLAYBACK_STUFF::set_tempo(int32_t rtu_to_odu) {
    if (rtu_to_odu >= 1) static_cast<TempoRatios&>(*this) = TempoRatios(rtu_to_odu);
}

double PLAYBACK_STUFF::real_time(ODU position) const {
    return LastRTUDouble + cvETtoRTdouble(std::max(position - LastODU, ODU()).value, ODUtoRTU);
}

int32_t PLAYBACK_STUFF::queue_time(ODU position) const {
    return SyncCountsODU(sync) ? std::max(position, LastODU).value : rounded(real_time(position));
}

void PLAYBACK_STUFF::advance(ODU position) {
    LastRTUDouble = real_time(position);
    LastODU = std::max(position, LastODU);
}

ODU PLAYBACK_STUFF::next_MCLK() const { return ODU(every_MCLK * kMidiClockStep / kRatioOne); }

void PLAYBACK_STUFF::skip_clocks(ODU through) {
    const int64_t after = (int64_t(through.value) + 1) * kRatioOne;
    every_MCLK = std::max(every_MCLK, (after + kMidiClockStep - 1) / kMidiClockStep);
}
