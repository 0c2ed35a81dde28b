#pragma once

#include <cstdint>
#include <vector>

#include "engine/records/region.h"
#include "engine/records/units.h"

struct LAYOUT_OPTIONS;
struct STAFFSPEC;

namespace layout {

// Pieces push each other only within a track: the music of a staff, its chord symbols, each line of lyrics.
inline constexpr int32_t kMusicTrack = 0, kChordTrack = 1;  // lyrics: their tag and number

// A rectangle that spacing keeps clear. Its edges count from the place of the moment it belongs to, which is
// the left edge of an ordinary notehead; heights from the staff's reference position. OVPU at 100 %.
struct Piece {
    ODU time;  // kMeasureEnd: it stands before the barline
    int32_t track = kMusicTrack;
    int16_t left = 0, right = 0, bottom = 0, top = 0;
    int16_t gap = 0;    // the least room behind it
    int16_t staff = 0;  // that shows it, 0 = its own
    int8_t stem = 0;    // of a head: 1 up, -1 down
    bool isClef = false, isHead = false, tieStarts = false, tieEnds = false;
};

// The time that pieces have which stand at this one in a measure.
constexpr ODU MomentOf(ODU time, ODU duration) { return time < duration ? time : kMeasureEnd; }

// What starts at some time and how long it lasts.
struct Sounding {
    ODU start, duration;
};

struct CellPieces {
    std::vector<Piece> pieces;
    std::vector<Sounding> entries;  // without grace notes
    std::vector<ODU> clefs;         // changes inside the measure
    OVPU lead;  // the least room before the first notes, beyond the measure's front separation
    bool hasMovedEntries = false, hasMovedGraceNotes = false;  // by hand
    bool hasCrossingNotes = false;                             // on other staves
};

// The staff's music in a measure, as it is drawn in the current part. Times are those of a measure of this
// duration, also when the staff has a metre of its own.
CellPieces MeasureCell(int16_t staff, int16_t measure, ODU duration, const LAYOUT_OPTIONS& options);

}  // namespace layout
