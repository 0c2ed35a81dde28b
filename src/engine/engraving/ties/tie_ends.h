#pragma once

#include <cstdint>
#include <optional>

#include "engine/records/drawing.h"
#include "engine/records/points.h"
#include "engine/score/entries/tie_alterations.h"

class ENTREPORT;

// Where the ends of a tie stand. Places are those of the staff's cell: x at the scale of the system, y at
// that of the staff.

// Indexes into the document's connection styles.
enum TieStyle : int16_t {
    kTieStartOver = 0,
    kTieEndOver = 1,
    kTieStartUnder = 2,
    kTieEndUnder = 3,
    kOuterTieStartOver = 4,
    kOuterTieEndOver = 5,
    kOuterTieStartUnder = 6,
    kOuterTieEndUnder = 7,
    kStemTieStartOver = 8,  // outer ones that a stem stands in the way of
    kStemTieEndOver = 9,
    kStemTieStartUnder = 10,
    kStemTieEndUnder = 11,
};

// What both ends of a tie go by.
struct TieSetting {
    const TIESPEC& alteration;
    STAFF_ASPECT aspect;
    OVPU y;             // of the tied notes
    float strokeWidth;  // of a notehead
    bool over;
};

// A note that a tie touches. The entry may have none at the tie's height: then its index is -1.
struct TiedNote {
    const ENTREPORT& entry;
    int16_t index;

    static TiedNote at_height(const ENTREPORT& entry, OVPU y);
};

struct TieStyles {
    TieStyle start, end;
};
TieStyles ResolveTieContext(const TieSetting& tie, TiedNote start, TiedNote end);

struct TieEnd {
    EPOINT anchor;
    ETOFFSET offset;
    TieContext context;
    bool altered = false;  // the offset is the user's
};
// Nothing when the entry covers nothing.
std::optional<TieEnd> TieEndAtNote(const TieSetting& tie, TieStyle style, TiedNote note);
// At an edge of the system.
TieEnd TieEndAtBreak(const TieSetting& tie, TieStyle style, OVPU x);
