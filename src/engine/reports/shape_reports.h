#pragma once

#include "engine/containers/list.h"
#include "engine/records/points.h"
#include "engine/records/smart_shapes.h"
#include "engine/records/tie_report.h"
#include "engine/reports/report.h"
#include "engine/score/marks/smart_shape_kinds.h"

// Reports of what reaches from one place to another: smart shapes, tuplets and ties.

// A place that one end hangs on.
struct CellAnchor {
    int16_t staff = 0, measure = 0;
    bool operator==(const CellAnchor&) const = default;
};
struct EntryAnchor {
    int16_t staff = 0;
    int32_t entry = 0;
    bool operator==(const EntryAnchor&) const = default;
};
struct NoteAnchor {
    int16_t staff = 0;
    int32_t entry = 0;
    int16_t note = 0;  // its id
    bool operator==(const NoteAnchor&) const = default;
};
struct LyricAnchor {
    int16_t staff = 0;
    int32_t entry = 0;
    int16_t lyric = 0;  // its number
    bool operator==(const LyricAnchor&) const = default;
};

// The drawn piece of a smart shape on one system.
struct Smartshape_Object {
    SMARTSHAPE_TYPE type;
    uint16_t shape = 0;
    uint16_t centre = 0;  // the record of this piece; 0 = it has none. In a probe: any
    int16_t system = 0;   // in a probe -1: any
    SMARTDIR direction = kShapeAutomatic;
    TMXLIST<EPOINT> points;  // as the kind's handles take them

    bool shows(const Smartshape_Object& other) const {
        return shape == other.shape && (!other.centre || centre == other.centre) &&
               (other.system < 0 || system == other.system);
    }
};

template <class Self, class Anchor>
class ShapeReport : public ReportOf<Self, MultiPoint_Report_Obj, kReportSmartShape, TTID_SmartShapes> {
public:
    Smartshape_Object shape;
    Anchor start, end;

    TMXTOOLID GetObjectTool() const override { return GetToolFromShapeType(shape.type); }
    bool Matches(const Self& other) const { return shape.shows(other.shape); }
};
class Meas_Att_Smartshape_Object : public ShapeReport<Meas_Att_Smartshape_Object, CellAnchor> {};
class Note_Att_Smartshape_Object : public ShapeReport<Note_Att_Smartshape_Object, EntryAnchor> {};
class Notehead_Att_Smartshape_Object : public ShapeReport<Notehead_Att_Smartshape_Object, NoteAnchor> {};
class Lyric_Att_Smartshape_Object : public ShapeReport<Lyric_Att_Smartshape_Object, LyricAnchor> {};

class Tuplet_Object : public ReportOf<Tuplet_Object, MultiPoint_Report_Obj, kReportTuplet, TTID_Tuplet> {
public:
    EntryAnchor start, end;  // `item` is its number on the first entry

    auto key() const { return std::tuple(start.staff, start.entry, end.staff, end.entry, item); }
    bool SharesAnchor(const Tuplet_Object& other) const { return start == other.start; }
};

class Tie_Object : public ReportOf<Tie_Object, MultiPoint_Report_Obj, kReportTie, kTieAdjustTool> {
public:
    TIEREPORT curve;
    NoteAnchor start, end;
    bool arrives = false;  // the piece at a system's start; `start` is then the note where it ends

    auto key() const { return std::tie(start.entry, start.note, arrives); }
};
