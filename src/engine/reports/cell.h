#pragma once

#include "engine/records/drawing.h"
#include "engine/records/points.h"
#include "engine/records/units.h"
#include "engine/reports/entry_report.h"
#include "engine/reports/measure_reports.h"

enum IU_TRACK_TYPE : int32_t;

// IMTRACKER::flags.
enum CellReportFlag : uint16_t {
    kCellStartsSystem = 0x0001,
    kCellHasKey = 0x0002,    // a key signature stands at its front
    kCellHasMetre = 0x0004,  // a time signature does
    kCellIsSplit = 0x0008,   // a part of a split measure
    kCellDrawsNothing = 0x0010,
    kCellShowsMirrors = 0x0080,
    kCellDrawnAtStart = 0x0800,  // with the start elements of a system
};

// A cell: one staff in one measure, where it lies on the page, at which scale, and what stands before its
// music.
//
// Its places are those of the page before any scaling: x from the left edge at the scale of the system, y
// upwards at that of the staff. Reports and hit tests have the page as it is drawn: CellToPage. Hard edges
// are dots of the device, y down, as long as the page isn't scrolled: add the origin of the GState for the
// window.
class IMTRACKER : public ReportOf<IMTRACKER, Report_Object, kReportCell, TTID_Measure> {
public:
    int16_t system = 0;      // kScrollSystem in scroll and studio view
    uint16_t staffList = 0;  // in which the slot counts
    int16_t slot = 0;        // from 1
    int16_t staff = 0, measure = 0;
    IU_TRACK_TYPE trackType{};

    OVPU x;                       // where the measure's own width starts, behind clef, key and metre
    OVPU width;                   // from there to the right barline
    OVPU barlineX;                // left edge of the left barline
    int32_t systemScale = 10000;  // hundredths of a percent: horizontal, with view, page and system
    int32_t staffScale = 10000;   // vertical, with the staff's own size
    int32_t stretch = 10000;      // of the measure's stored width
    OVPU pageOffset;              // y of the system's top, at the scale of the system
    OVPU referenceY;              // from which items are placed
    OVPU topLine, bottomLine;     // of the staff
    OFIX lineSpacing = 1536;
    OVPU splitStart, splitEnd;  // the piece that is shown, in the stored width; both 0: all of it
    uint16_t flags = 0;

    int16_t clef = 0;       // in force at its start
    uint16_t keyValue = 0;  // as the staff shows it
    bool tablature = false;
    ERECT keyRect, metreRect;  // signatures at its front; empty without one

    struct HardEdges {
        DUNIT top, left, bottom, right, topLine;
        bool operator==(const HardEdges&) const = default;
    } hard;
    bool redraws = false;  // the next pass for simple entry draws this cell

    bool Matches(const IMTRACKER& other) const {
        return staff == other.staff && measure == other.measure &&
               (!system || !other.system || system == other.system);
    }
    TMXTOOLID GetObjectTool() const override;
    void Hilite(HILITE_TYPE type) const override;

    DUNIT GetHardLeft() const { return hard.left; }
    DUNIT GetHardTop() const { return hard.top; }
    DUNIT GetHardRight() const { return hard.right; }
    DUNIT GetHardBottom() const { return hard.bottom; }
    DUNIT GetHardTopStaffLine() const { return hard.topLine; }
    DUNIT CalcHardStaffMidpointHorz() const { return (hard.left + hard.right) / 2; }
    DUNIT CalcHardStaffMidpointVert() const { return (hard.topLine + hard.bottom) / 2; }

    STAFF_ASPECT GetStaffAspect() const { return {systemScale, staffScale}; }
    OVPU GetMusicWidth() const;  // without the separations
    bool GetKeySigRect(ERECT& out) const;
    bool GetTimeSigRect(ERECT& out) const;

    // The time that the cell shows, and the distance from x to a time, held within it if asked.
    ODU IMTStartODU() const;
    ODU IMTEndODU() const;
    OVPU IMTOduToOvpu(ODU position, bool limit) const;

    EPOINT CellToPage(EPOINT p) const;
    EPOINT PageToCell(EPOINT p) const;
    EHPOINT CellToDevice(EPOINT p) const;
    EPOINT DeviceToCell(EHPOINT p) const;

    // Bounds and hard edges, from the places and scales.
    void CalcGeometry();
};

// Whether a range of places in the stored width lies in the shown part of a split measure, at least partly.
bool CheckAgainstSplitMeas(OVPU x1, OVPU x2, OVPU split_start, OVPU split_end);

// What is drawn in a staff in a measure, beside its entries.
using IMT_Attached_Table =
    ReportTable<Clef_Object, Key_Sig_Object, Time_Sig_Object, Repeat_Object, Meas_Att_Text_Object,
                Meas_Att_Ossia_Object, Meas_Att_Expression_Object, Meas_Number_Object, AudioClip_Object>;
using ENTRYRPTTABLE = TMXLIST<ENTREPORT>;

// A cell with all that was drawn in it.
struct IMTREPORT {
    IMTRACKER cell;
    ENTRYRPTTABLE entries;
    IMT_Attached_Table attached;

    // Forgets the layer's entries. Before they are drawn again, so that deleted ones don't stay.
    void BeginLayer(int16_t layer);
    ENTREPORT* FindEntry(int32_t entry);
};
