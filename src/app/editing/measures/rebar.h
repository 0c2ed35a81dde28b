#pragma once

#include <cstdint>
#include <vector>

#include "app/editing/mass_edit.h"

// Where rebarring ends, if not with the score.
enum RebarStop : uint16_t {
    kStopAtKeyChange = 0x01,
    kStopAtMetreChange = 0x02,
    kStopAtRegionEnd = 0x04,
    kStopAtSpecialBarline = 0x08,  // repeat bars too
    kStopAtEmptyMeasure = 0x60,
};

// How long the music of a measure was, before the metre changed or some of it went.
struct SaveMeasDur {
    int16_t staff = 0;  // 0 = all
    int16_t measure = 0;
    ODU duration;
    ODU start = 0;  // in the measure
};

struct Rebar {
    uint16_t stops = 0;  // RebarStop
    Reach layers = Reach::kSelection;
    bool rebeam = true;
    bool fill_empty = false;     // empty measures of the region keep their time; those behind it always do
    bool fill_short = false;     // and so do measures that aren't full
    bool keep_overfull = false;  // a measure with too much music holds it again; not the first one
    bool rewrite_notes = true;   // as the metre asks for them
    bool merge = true;           // rests and tied notes that come into one measure
    bool move_clefs = true;
    bool whole_rests = true;             // a lone whole rest stands for its measure, however long
    std::vector<SaveMeasDur> lengths{};  // of other measures the metre says it
};

// Pours the music of the region's staves, from its first measure on, into the measures as they are now. Notes
// are cut and tied at barlines, and keep their pitches under other keys; what overflows gets new measures.
// What the staves have in their measures beside notes goes with the music. One undoable step, or a piece of
// the caller's; false when it was cancelled or has failed. Doesn't lay out.
[[nodiscard]] bool MMReBarMusic(const TMXREGION& region, const Rebar& how);
