#pragma once

#include "engine/engraving/shapes/segment.h"
#include "engine/records/smart_shapes.h"
#include "engine/records/units.h"

class ENTREPORT;

// The rows of SlurConnectStyles: where an end of a slur stands.
enum SLUR_CONNECT_IDX : int32_t {
    kStartOverHead = 0,
    kEndOverHead = 1,
    kStartOverStem = 2,
    kEndOverStem = 3,
    kStartUnderHead = 4,
    kEndUnderHead = 5,
    kStartUnderStem = 6,
    kEndUnderStem = 7,
    kStartOverMixedStem = 8,  // of a slur over stems in both directions
    kEndOverMixedStem = 9,
    kStartOverGraceStem = 10,
    kEndOverStemAfterGrace = 11,
    kStartUnderGraceStem = 12,
    kEndUnderStemAfterGrace = 13,
    kStartUnderGraceHead = 14,
    kEndBeforeStemAfterGrace = 15,
    kStartOverBeam = 18,
    kEndOverBeam = 19,
    kStartUnderBeam = 20,
    kEndUnderBeam = 21,
    kStartOverMixedFlag = 22,
    kStartOverFlag = 23,
    kStartUnderFlag = 24,
    kStartOverFret = 25,
    kEndOverFret = 26,
    kStartUnderFret = 27,
    kEndUnderFret = 28,
};

// Shorter slurs can't bend around a tuplet's number: it leaves them room.
inline constexpr OVPU kLeastAroundNumbers = 3 * kStaffSpace;

// What the entries from a slur's start to its end are like.
struct CALCSLURSTATE {
    bool hasUpStems = false, hasDownStems = false;
    SMARTDIR voice = kShapeAutomatic;  // of the first stem that has its direction for the sake of a voice
    bool leadsFromGraceNotes = false;  // from nothing but those to their note

    // Each in turn, by its flags with the stem as it was drawn.
    void add(uint32_t entry_flags);
    // Where a slur goes that doesn't hang on fret numbers nor lead from grace notes.
    SMARTDIR side(SMARTDIR wanted) const;

private:
    bool only_grace_notes_ = true;
    bool any_ = false;
};

struct SlurConnections {
    SMARTDIR direction = kShapeAutomatic;
    SLUR_CONNECT_IDX start = kStartOverHead, end = kEndOverHead;

    bool on_tablature() const { return start >= kStartOverFret; }
    // An end beside a stem goes to its tip, as at beams.
    void go_over_stem_tip(ShapeSide side);
};
// On which side a slur goes, unless that is `wanted`, and where it meets its two entries.
SlurConnections BuildSlurDrawContext(const CALCSLURSTATE& state, SMARTDIR wanted, const ENTREPORT& start,
                                     const ENTREPORT& end);
