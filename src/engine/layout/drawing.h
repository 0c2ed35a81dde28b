#pragma once

#include <cstdint>
#include <vector>

#include "engine/records/units.h"

class EPage;
struct ERECT;
struct MSPEC;
struct ORVENASTATE;
struct SSYSINFO;

// How a page pass uses the layout.
enum RECALC_MODE : int32_t { kShowLayout = 0 };

// All passes fill the page's cells, systems and reports; without `draw` only cells and systems. False when
// there is nothing to draw.

// The page that SetPageNum named.
bool DrawPage(EPage& page, uint16_t list, const ERECT* area, bool draw, RECALC_MODE mode = kShowLayout);
// One endless system from a measure on, until the right edge of the area.
bool DrawScrollView(EPage& page, int16_t measure, const ERECT* area, uint16_t list, int16_t percent);
// One system; its tracker says where it lies and what it shows.
void DrawSystem(SSYSINFO& system, ORVENASTATE& state, bool draw);

// A measure of a system. From left to right: its left barline, the lead, its own width.
struct MEASUREPASS {
    int16_t staff = 0;  // 0 = all
    int16_t measure = 0;
    const MSPEC* record = nullptr;
    OVPU barlineX;  // left edge of the left barline
    OVPU left;      // where its own width starts
    OVPU width;     // as laid out, with separations
    OVPU metreX;    // left edge of the time signature; 0 without one
    int32_t stretch = 10000;
    bool atStart = false;          // drawn as the first of a system
    OVPU splitStart, splitLength;  // of a piece of a split measure
};
// Says where each measure of the system stands, and files the cells of its staves.
std::vector<MEASUREPASS> PlaceMeasures(SSYSINFO& system, ORVENASTATE& state);
void seq_music(SSYSINFO& system, const ORVENASTATE& state, const MEASUREPASS& pass);
// Its expressions.
void seq_dynamic(SSYSINFO& system, const ORVENASTATE& state, const MEASUREPASS& pass);
