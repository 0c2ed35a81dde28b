#pragma once

#include <cstdint>

#include "engine/records/lyric_data.h"
#include "engine/records/points.h"
#include "engine/records/rectangles.h"
#include "engine/records/tie_options.h"
#include "engine/records/tie_report.h"
#include "engine/records/units.h"

class LTGRAF;
struct ENOTE;
struct NOTEINFO;
struct ORVENASTATE;
struct TENTRY;
struct TupletRec;

// Tools that put handles on single parts of notes are told of each as it is drawn. x counts from the start of
// the measure's music; GState::music_left is where that is.

struct DrawnNote {
    const TENTRY& entry;
    const ENOTE& note;
    const NOTEINFO& info;
    OVPU x, y;
};
struct DrawnAccidental {
    const TENTRY& entry;
    const ENOTE& note;
    const NOTEINFO& info;
    OVPU x, y;
    bool manual = false;    // placed by hand from its note
    OVPU offset1, offset2;  // stacked: the left end from the entry; by hand: the offsets
    uint16_t character = 0, ordinaryCharacter = 0;
};
struct DrawnStem {
    int32_t entry = 0;
    OFIX upX, downX;
    OVPU upEnd, downEnd;
    bool altered = false, beamed = false;
};
struct DrawnStemStart {
    int32_t entry = 0;
    OFIX x, y;
    int16_t tag = 0;  // of the record that changes it
    bool up = false;
};
struct DrawnBeam {
    const TENTRY& entry;  // the first one
    int16_t index = 0;    // in its frame
    OVPU run, rise;
    OFIX x, y;         // a point of the beam
    OFIX left, right;  // stems, or the ends of an extension
    bool up = false;
    OFIX thickness;
    int16_t tag = 0;
    ODU level = 512;  // as a duration; less for secondary beams
};
struct DrawnDots {
    const TENTRY& entry;
    int16_t note = 0;  // its id
    OVPU first, last, y;
};
struct DrawnTie {
    struct End {
        ETOFFSET offset;       // from the point that it hangs on
        int16_t context = 0;   // that point, a TieContext
        bool altered = false;  // the offset is the user's
    };
    int32_t entry = 0;
    int16_t note = 0;      // its id
    bool arrives = false;  // the piece at a system's start
    TIEREPORT curve;       // from the tie's start, with x from the system's left edge
    TIE_CTLPT_INFO controls[2];
    End start, end;
    bool over = false, directionChosen = false;
    int16_t layer = 0;
    bool altered = false;  // it has a record
};
struct DrawnTuplet {
    const TupletRec& tuplet;
    int32_t entry = 0;
    int16_t staff = 0, measure = 0;
    EPOINT number;
    bool hasBracket = false;
    EPOINT left, right, innerLeft, innerRight;  // the ends of its hooks, and its corners
    bool above = false;
    OVPU pushed;  // up, to get it out of the staff
    uint32_t object = 0;
};
struct DrawnSyllable {
    int32_t entry = 0;
    int16_t tag = 0, index = 0;
    const LyricData* lyric = nullptr;  // null for the entry's own alignment
    LY_ALIGN align{};
    LY_JUSTIFY justify{};
    bool alignOfDocument = false, justifyOfDocument = false;
    OVPU left, right, baseline;  // x with the music's left edge
    OVPU noteCentre;
    int16_t staff = 0, measure = 0;
    bool hasExtension = false;
    EPOINT extensionStart{}, extensionEnd{};
    int16_t inci = 0;  // of its record
};

class PartListener {
public:
    virtual ~PartListener() = default;
    virtual void layer(int16_t) {}  // of what follows; ties name their own
    virtual void note(const DrawnNote&, const ORVENASTATE&) {}
    virtual void accidental(const DrawnAccidental&) {}
    virtual void stem(const DrawnStem&) {}
    virtual void stem_start(const DrawnStemStart&) {}
    virtual void beam(const DrawnBeam&) {}
    virtual void beam_extension(const DrawnBeam&) {}
    virtual void dots(const DrawnDots&) {}
    virtual void tie(const DrawnTie&) {}
    virtual void tuplet(const DrawnTuplet&) {}
    virtual void syllable(const DrawnSyllable&) {}
    virtual void frame(const LTGRAF&, const ORVENASTATE&) {}  // after its entries
    virtual void measure(const ORVENASTATE&, OVPU /*music_start*/, OVPU /*music_end*/) {}
};
inline PartListener* gPartListener = nullptr;  // as long as a tool wants to know
