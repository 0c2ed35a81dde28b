#pragma once

#include <cstdint>

#include "engine/records/units.h"

inline constexpr ODU kMeasureEnd = ODU::max();  // as a position: up to the last ODU of the measure

// A place on a staff: the staff list, the staff's slot in it from 1 up, the measure from 1 up, and the time
// since the measure's start. 0 in slot or measure means "not set".
struct TMXMUSICPOINT {
    uint16_t list = 0;
    int16_t slot = 0;
    int16_t measure = 0;
    ODU odu;

    bool operator==(const TMXMUSICPOINT&) const = default;
};

// Which edge of a region the keyboard moves.
enum RegionEdge : int32_t { kMovesStart = 0, kMovesNone = 1, kMovesEnd = 2 };

// A selection: the staves from the start's slot to the end's, and the time from one to the other, both ends
// included. The empty region stands for "nothing selected". What can be done with regions stands in
// engine/score/time/regions.h and, for editing, with the selection.
struct TMXREGION {
    TMXMUSICPOINT start, end;
    RegionEdge horizontalAnchor = kMovesNone;
    RegionEdge verticalAnchor = kMovesNone;

    // The anchors don't count.
    bool operator==(const TMXREGION& other) const { return start == other.start && end == other.end; }
    bool IsOrvenaRegionEmpty() const { return *this == TMXREGION(); }
};
