#pragma once

#include <cstdint>

#include "engine/records/measure_data.h"

// Measures come before one, or go from there on: all behind them get other numbers, and so does whatever lies
// under such a number or names one.
struct MeasureMove {
    int16_t first = 0;
    int16_t by = 0;  // so many come; below 0: go

    // The measures that get other numbers.
    int16_t lowest() const { return int16_t(by > 0 ? first : first - by); }
    int16_t highest() const { return int16_t(by > 0 ? kMostMeasures - by : kMostMeasures); }
    int16_t operator()(int16_t measure) const {
        return int16_t(lowest() <= measure && measure <= highest() ? measure + by : measure);
    }
    // Numbers that others are about to get, so that nothing may lie there.
    bool takes(int measure) const {
        return by > 0 ? highest() < measure && measure <= kMostMeasures
                      : first <= measure && measure < lowest();
    }
    MeasureMove reversed() const { return {first, int16_t(-by)}; }
    bool operator==(const MeasureMove&) const = default;
};

// Carries it out in the current document, as far as there are such measures and room for more. Those that
// come are blank, and what lies in those that go is deleted. However long the score is, undo and the layout
// are told of one act.
void MoveMeasures(MeasureMove move);
