#pragma once

#include "engine/records/points.h"
#include "engine/reports/report.h"

// Where an item's handle goes: in the units of its staff both ways, so that zooming leaves it as it is.
using ObjectPosition = EPOINT;

// Reports of what hangs on an entry. `item` is the number of the assignment.

class Articulation_Object : public ReportOf<Articulation_Object, Entry_Attached_Report_Obj,
                                            kReportArticulation, TTID_Articulation> {
public:
    int16_t articulation = 0;  // the definition
    ObjectPosition position;
    ObjectPosition end;             // of a row or a column; of a single symbol, where its offset puts it
    bool reported = false;          // the definition has kArticulationReported
    bool repeated = false;          // a row or a column
    bool countsDown = false;        // a greater offset lowers it
    bool hangsUnlessMoved = false;  // below its voice, while it has the first offset of its definition

    auto key() const { return item; }
};

class Lyric_Object : public ReportOf<Lyric_Object, Entry_Attached_Report_Obj, kReportLyric, TTID_Lyric> {
public:
    int16_t lyric = 0;  // its number
    int16_t tag = 0;    // its kind: verse, chorus or section

    auto key() const { return std::tie(lyric, tag, item); }
    bool SharesAnchor(const Lyric_Object& other) const { return tag == other.tag; }
};

class Chord_Object : public ReportOf<Chord_Object, Entry_Attached_Report_Obj, kReportChord, TTID_Chord> {
public:
    auto key() const { return item; }
};

class Fretboard_Object
    : public ReportOf<Fretboard_Object, Entry_Attached_Report_Obj, kReportFretboard, TTID_Chord> {
public:
    auto key() const { return item; }
};

class Note_Att_Expression_Object : public ReportOf<Note_Att_Expression_Object, Entry_Attached_Report_Obj,
                                                   kReportExpression, TTID_Expression> {
public:
    int16_t expression = 0, horzOffset = 0, vertOffset = 0;  // as the assignment has them
    ObjectPosition position;

    auto key() const { return std::tie(expression, item); }
};
