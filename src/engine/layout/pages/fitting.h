#pragma once

#include <cstdint>

// Runs of measures are locked into systems of the current part (see FREEZMEAS).

struct MeasureFit {
    enum Action { kMeasuresPerSystem, kOneSystem, kUnlock };

    Action action = kMeasuresPerSystem;
    int16_t first = 1, last = INT16_MAX;  // as far as the score has them
    int16_t perSystem = 4;
    bool restsCountAsOne = true;   // multimeasure rests
    bool keepsRestsWhole = false;  // a lock never ends inside one
};
// Inside the caller's Edit; doesn't lay out.
void FitMeasures(const MeasureFit& fit);

struct FitGroupOptions {
    bool lock = true;          // else it holds until everything is laid out anew
    bool replace = false;      // groups in its way give way
    bool clearBreaks = false;  // system breaks inside of it go
};
// It ends before a measure that begins a page.
void CreateFitMusicGroup(int16_t first, int16_t last, FitGroupOptions options);
// Groups that reach this measure from before end in front of it.
void BreakFitMusicGroup(int16_t measure);

// From the first measure of the system that holds `first` to the last of the one that holds `last`; 0 for an
// end that isn't laid out.
struct SystemRange {
    int16_t first = 0, last = 0;
};
SystemRange FindSystemRange(int16_t first, int16_t last);
