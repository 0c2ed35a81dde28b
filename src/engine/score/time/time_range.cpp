#include "engine/score/time/time_range.h"

#include <algorithm>

#include "engine/score/measures/measure.h"
#include "engine/utility/files/byte_order.h"

namespace {

constexpr int16_t kLastMeasure = 32767;

// Of its own metre. Without measures each one is 4/4.
ODU length(int16_t measure) {
    const int16_t count = CountMeasures();
    return count ? MSPEC(std::clamp<int16_t>(measure, 1, count)).GetMeasureDuration() : kWholeNote;
}

}  // namespace

bool MEASPOINT::Increment() {
    if (odu < kMeasureEnd && (measure || odu != 0)) {
        odu += 1;
        return true;
    }
    if (measure == kLastMeasure) return false;
    *this = {int16_t(measure + 1), 0};
    return true;
}

bool MEASPOINT::Decrement() {
    if (odu > 0) {
        odu -= 1;
        return true;
    }
    if (measure == 1) return false;
    *this = {measure ? int16_t(measure - 1) : kLastMeasure, kMeasureEnd};
    return true;
}

bool MEASPOINT::DecrementDuration() {
    if (odu > 0 || measure <= 1) return Decrement();
    --measure;
    odu = length(measure) - 1;
    return true;
}

void MEASPOINT::AddMeasures(int16_t n) { measure = int16_t(std::clamp(measure + n, 1, kLastMeasure + 0)); }

bool MEASPOINT::AddDuration(ODU duration, bool past_the_end) {
    if (duration == 0) return true;
    const int16_t last = past_the_end ? kLastMeasure : std::max<int16_t>(CountMeasures(), 1);
    int64_t position = odu == kMeasureEnd ? length(measure).value - 1 : odu.value;
    position += duration.value;
    for (int32_t here; position >= (here = length(measure).value);) {
        if (measure >= last) {
            odu = ODU(here - 1);
            return false;
        }
        position -= here;
        ++measure;
    }
    while (position < 0) {
        if (measure <= 1) {
            *this = {1, 0};
            return false;
        }
        position += length(--measure).value;
    }
    odu = ODU(position);
    return true;
}

bool MEASRANGE::Intersect(const MEASRANGE& a, const MEASRANGE& b, MEASRANGE& out) {
    out = {std::max(a.start, b.start), std::min(a.end, b.end)};
    if (out.start <= out.end) return true;
    out.Clear();
    return false;
}
bool MEASRANGE::Intersect(const TMXREGION& region, MEASRANGE& out) const {
    return Intersect(*this, MEASRANGE(region), out);
}

ODU MEASRANGE::CalcRangeDuration() const {
    int64_t sum = 0;
    const int16_t last = std::min(end.measure, std::max<int16_t>(CountMeasures(), 1));
    for (int16_t measure = std::max<int16_t>(start.measure, 1); measure <= last; ++measure) {
        const int64_t here = length(measure).value;
        sum += measure == end.measure ? std::min<int64_t>(int64_t(end.odu.value) + 1, here) : here;
        if (measure == start.measure) sum -= std::min<int64_t>(start.odu.value, here);
    }
    return ODU(std::clamp<int64_t>(sum, 0, kMeasureEnd.value - 1));
}

void MEASRANGE::CalcMusicRange(MEASPOINT from, ODU duration) {
    start = end = from;
    if (duration <= 0) return;
    end.AddDuration(duration - 1, true);
    if (end.odu == length(end.measure) - 1) end.odu = kMeasureEnd;
}

void StoredRange::ReverseBytes() {
    startMeasure = reversed_bytes(startMeasure);
    startOdu = reversed_bytes(startOdu);
    endMeasure = reversed_bytes(endMeasure);
    endOdu = reversed_bytes(endOdu);
}
