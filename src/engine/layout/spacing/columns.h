#pragma once

#include <cstdint>
#include <vector>

#include "engine/records/units.h"

struct BEATCHART;
struct BEATCHARTCONTROL;
struct LAYOUT_OPTIONS;
struct TIMESIG;

namespace layout {

struct CellPieces;

// What spacing has to know of a measure.
struct MeasureRoom {
    ODU start, duration;  // the music of a pickup measure starts later
    OVPU before;          // how far signs before the first note may reach into the room before it
    OVPU behind;          // and syllables over the barline, where those of the next measure may begin
};

// The moments of a measure at which something starts, from left to right.
struct Columns {
    struct Column {
        ODU time;
        // Of the gap behind it, up to the next column or the barline, OVPU:
        int32_t natural = 0;  // by the shortest note that sounds in it
        int32_t least = 0;    // so that nothing meets
    };
    std::vector<Column> columns;
    int32_t lead = 0;  // before the first one
    ODU duration;

    int32_t ideal_width() const;
    int32_t least_width() const;
    // The records of a beat chart that has an element for each column.
    BEATCHARTCONTROL chart(std::vector<BEATCHART>& elements) const;
    // The same with a column for each beat, so that time runs evenly within it.
    Columns join_beats(const TIMESIG& metre) const;
};

Columns SpaceColumns(const std::vector<CellPieces>& cells, const MeasureRoom& room,
                     const LAYOUT_OPTIONS& options);

}  // namespace layout
