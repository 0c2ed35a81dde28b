#pragma once

#include <cstdint>

#include "engine/records/region.h"
#include "engine/records/units.h"

// A place in the score: a measure from 1 up, and the time since its start. In a first measure that is only a
// pickup, positions count from where a full measure would start: a quarter before 4/4 stands at 3072.
// Measure lengths are those of the measures' own metres, whatever single staves have.
struct MEASPOINT {
    int16_t measure = 0;
    ODU odu;

    constexpr MEASPOINT() = default;
    constexpr MEASPOINT(int16_t measure, ODU odu) : measure(measure), odu(odu) {}
    explicit constexpr MEASPOINT(const TMXMUSICPOINT& point) : measure(point.measure), odu(point.odu) {}
    constexpr auto operator<=>(const MEASPOINT&) const = default;

    // One ODU on or back; the end of a measure is kMeasureEnd. False, and nothing changes, at the end of
    // measure 32767 or the start of measure 1.
    bool Increment();
    bool Decrement();
    // One ODU back by real lengths: from a measure's start to the last ODU of the one before.
    bool DecrementDuration();
    // The position in the measure stays. Held within 1 and 32767.
    void AddMeasures(int16_t n);
    // Moves by a duration of either sign across measures. False when it was stopped at an end of the score;
    // with `past_the_end` the last measure's length goes on behind it.
    bool AddDuration(ODU duration, bool past_the_end);
};

// Both ends belong to the range.
struct MEASRANGE {
    MEASPOINT start, end;

    constexpr MEASRANGE() = default;
    constexpr MEASRANGE(MEASPOINT start, MEASPOINT end) : start(start), end(end) {}
    constexpr MEASRANGE(int16_t start_measure, ODU start_odu, int16_t end_measure, ODU end_odu)
        : start(start_measure, start_odu), end(end_measure, end_odu) {}
    explicit constexpr MEASRANGE(const TMXREGION& region) : start(region.start), end(region.end) {}
    constexpr bool operator==(const MEASRANGE&) const = default;

    static constexpr MEASRANGE all() { return {1, 0, 32767, kMeasureEnd}; }

    void Clear() { *this = MEASRANGE(); }
    void Maximize() { *this = all(); }
    constexpr bool IsEmpty() const { return *this == MEASRANGE(); }
    constexpr bool IsMax() const { return *this == all(); }
    constexpr bool IsInRange(MEASPOINT point) const { return start <= point && point <= end; }

    // The common part. False, and `out` empty, when there is none.
    static bool Intersect(const MEASRANGE& a, const MEASRANGE& b, MEASRANGE& out);
    bool Intersect(const TMXREGION& region, MEASRANGE& out) const;

    ODU CalcRangeDuration() const;
    // From the start on as many ODU as asked for.
    void CalcMusicRange(MEASPOINT start, ODU duration);
};

// A range as records hold it.
#pragma pack(push, 2)
struct StoredRange {
    int16_t startMeasure = 0;
    int32_t startOdu = 0;
    int16_t endMeasure = 0;
    int32_t endOdu = 0;

    StoredRange() = default;
    StoredRange(const MEASRANGE& range)
        : startMeasure(range.start.measure),
          startOdu(range.start.odu.value),
          endMeasure(range.end.measure),
          endOdu(range.end.odu.value) {}
    operator MEASRANGE() const { return {startMeasure, ODU(startOdu), endMeasure, ODU(endOdu)}; }
    void ReverseBytes();
};
#pragma pack(pop)
static_assert(sizeof(StoredRange) == 12);
