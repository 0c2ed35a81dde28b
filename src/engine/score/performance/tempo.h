#pragma once

#include <cstdint>

#include "engine/records/units.h"

struct TMXREGION;

// Units of real time to the second: they are milliseconds.
inline constexpr int16_t uSECS = 1000;

enum TempoFlag : uint16_t {
    kTempoIsRelative = 0x0001,  // the ratio is thousandths of the tempo before it
};

// A change of tempo that isn't shown. Those of a measure stand in the order of their positions, one at each.
// TIMESIG turns ratios into beats a minute and back. Whatever changes a record tells playback.
struct TempoDef {
    ODU position;
    int32_t ratio = 0;      // ODU for each unit of real time, in 16.16
    int16_t timeUnits = 0;  // to the second, when the ratio was computed
    uint16_t flags = 0;

    TempoDef() = default;
    TempoDef(int16_t measure, int16_t inci) { LoadTempoDef(measure, inci); }
    bool operator==(const TempoDef&) const = default;

    bool is_relative() const { return (flags & kTempoIsRelative) != 0; }
    // For so many units of real time to the second.
    int32_t GetRatio(int16_t units) const;

    bool LoadTempoDef(int16_t measure, int16_t inci);
    // A negative inci appends. These answer the inci written, or -1.
    int16_t SaveTempoDef(int16_t measure, int16_t inci) const;
    int16_t InsertTempoDef(int16_t measure) const;  // in order; it replaces one at the same position

    // Whether there was any.
    static bool Delete(int16_t measure);
    static bool Delete(int16_t measure, int16_t inci);
    static bool Delete(const TMXREGION& region);
    static void DeleteAll();
    static bool Copy(int16_t from_measure, int16_t to_measure);
    static bool Sweep(int16_t& measure, int16_t& inci);  // start with 0 and -1
    static int16_t Count(int16_t measure);
    static bool CheckTempoOrder(int16_t) { return true; }

    void ReverseBytes();
};
static_assert(sizeof(TempoDef) == 12);
