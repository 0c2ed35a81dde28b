#pragma once

#include <cstdint>
#include <vector>

#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/fonts/active_font.h"
#include "engine/records/units.h"
#include "engine/reports/drawing_state.h"
#include "engine/score/measures/measure.h"
#include "engine/score/staves/staff.h"

class IMTRACKER;
struct SSYSINFO;

// A measure of a system, at the system's scale. From left to right: its left barline, the lead, its own
// width.
struct MEASUREPASS {
    int16_t staff = 0;  // to draw; 0 = all
    int16_t measure = 0;
    int16_t lastMeasure = 0;  // the same one, unless a rest stands for several
    MSPEC record;
    OVPU barlineX;  // left edge of the left barline
    OVPU left;      // where its own width starts
    OVPU width;     // as laid out, with separations
    OVPU metreX;    // left edge of the time signature; 0 without one
    int32_t stretch = 10000;
    bool atStart = false, atEnd = false;  // the first, the last one of its system
    OVPU splitStart, splitEnd;  // the shown piece in the stored width; 0: from the start, to the end

    OVPU right() const { return left + width; }
    bool is_long_rest() const { return lastMeasure > measure; }
    bool is_continued() const { return splitStart != 0; }
    bool is_cut() const { return splitEnd != 0; }
};

// Says where each measure of the system stands, and files the cells of its staves. The system ends with the
// measure that reaches `limit`.
std::vector<MEASUREPASS> PlaceMeasures(SSYSINFO& system, OVPU limit = OVPU::max());
// The measure of a filed cell, for its staff alone.
MEASUREPASS PassOfCell(const SSYSINFO& system, const IMTRACKER& cell);

// A staff that draws something in a measure.
struct ShownStaff {
    int16_t staff = 0, slot = 0;
    int16_t percent = 100;
    OVPU reference;        // its height, at the system's scale
    STAFFSPEC definition;  // at the start of the measure
    int16_t markSlot = 0;  // as staff lists of marks count it
};
// From the top; no hidden ones, and no audio tracks. The first one has the marks of the top staff.
std::vector<ShownStaff> ShownStaves(const SSYSINFO& system, int16_t measure);

// While it lives, drawing has the scale and stretch of a system. Font and colour are put back too.
//
//     const SystemPass drawing(system);
//     seq_music(system, drawing.state, PassOfCell(system, cell));
class SystemPass {
    SAVEFONT font_;
    SAVECOLOR color_;
    ESCALING scaling_;
    float stretch_;

public:
    explicit SystemPass(const SSYSINFO& system);
    ~SystemPass();

    ORVENASTATE state;
};

// Both of the next, as one object of the display list.
void DrawMeasure(SSYSINFO& system, const ORVENASTATE& state, const MEASUREPASS& pass);
// Draws a measure. What joins staves is drawn only with all of them.
void seq_music(SSYSINFO& system, const ORVENASTATE& state, const MEASUREPASS& pass);
// Its expressions.
void seq_dynamic(SSYSINFO& system, const ORVENASTATE& state, const MEASUREPASS& pass);
