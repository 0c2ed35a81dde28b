#pragma once

#include <cstdint>

#include "engine/records/measure_rest.h"
#include "engine/records/units.h"

struct TMXMUSICPOINT;

// A run of empty measures that is drawn as one. The record lies under its first measure.
struct MULTIMEASREST : MeasureRestData {
    MULTIMEASREST() = default;
    MULTIMEASREST(const MeasureRestData& data) : MeasureRestData(data) {}
    explicit MULTIMEASREST(int16_t measure) { Load(measure); }

    // One that has no width yet has the usual one.
    OVPU width() const { return OVPU(measureWidth > 0 ? measureWidth : MeasureRestData().measureWidth); }

    bool Load(int16_t measure);
    void Save(int16_t measure) const;
    static bool Exist(int16_t measure);
    static bool Delete(int16_t measure);
    static bool Sweep(int16_t& measure, bool forward = true);
    bool LoadPreTmxR6(int16_t measure);  // the shorter record of old documents

    // Whether a rest starts there.
    static bool IsMeasureInRest(int16_t measure);
    static bool IsMusicPointInRest(const TMXMUSICPOINT& point);
};

// Rests that overlap a range of measures; the outputs receive the first and last measure they cover, or -1.
bool FindMultiMeasureRests(int16_t first, int16_t last, int16_t* start = nullptr, int16_t* end = nullptr);
bool DeleteMultiMeasureRests(int16_t first, int16_t last, int16_t* start = nullptr, int16_t* end = nullptr);
// Makes rests of all runs of measures that are empty on these staves.
bool CreateMultiMeasureRests(uint16_t list, int16_t first, int16_t last);
// After music was written there: makes those anew that no longer cover only empty measures.
void EndMultiMeasureRestsAtMusic(uint16_t list, int16_t first, int16_t last);
// Makes those anew that a change touched; `page` receives where the layout changes.
bool RefreshMultiMeasureRests(uint16_t list, int16_t first, int16_t last, bool lay_out,
                              int16_t* page = nullptr);
